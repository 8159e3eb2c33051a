/** A socket whose other side is the test. It stands in for a `WebSocket`, of which it has what is used. */
class FakeSocket {
  readyState = 0;
  sent: unknown[] = [];
  url: string;
  onopen?: () => void;
  onmessage?: (event: { data: string }) => void;
  onclose?: (event: { wasClean: boolean; code: number }) => void;

  constructor(url: string) {
    this.url = url;
  }

  send(text: string) {
    this.sent.push(JSON.parse(text));
  }

  close(code = 1005) {
    this.#end(true, code);
  }

  open() {
    this.readyState = 1;
    this.onopen?.();
  }

  receive(frame: unknown) {
    this.onmessage?.({ data: JSON.stringify(frame) });
  }

  break() {
    this.#end(false, 1006);
  }

  #end(wasClean: boolean, code: number) {
    if (this.readyState === 3) return;
    this.readyState = 3;
    this.onclose?.({ wasClean, code });
  }
}

export function createFakeSockets() {
  const opened: FakeSocket[] = [];
  return {
    opened,
    openSocket(url: string) {
      const socket = new FakeSocket(url);
      opened.push(socket);
      return socket as unknown as WebSocket;
    },
  };
}
