import { EventSourceParserStream } from 'eventsource-parser/stream';
import type { Fetch } from '#realtime/rpc.ts';

/** A stream of server-sent events, as the browser or `fetchEventSource` opens it. */
export type StreamSource = EventTarget & { readonly readyState: number; close(): void };

export type OpenSource = (url: string) => StreamSource;

export const SOURCE_OPEN = 1;
export const SOURCE_CLOSED = 2;

/**
 * Opens event streams by plain requests: for programs without an EventSource of their own, and where
 * request headers are needed. Such a source never reconnects by itself.
 */
export function fetchEventSource({
  fetch = globalThis.fetch,
  headers,
}: {
  fetch?: Fetch;
  headers?: () => Record<string, string>;
} = {}): OpenSource {
  return (url) => new FetchedSource(url, fetch, headers?.());
}

class FetchedSource extends EventTarget {
  readyState = 0;
  #abort = new AbortController();

  constructor(url: string, fetch: Fetch, headers?: Record<string, string>) {
    super();
    void this.#read(url, fetch, headers);
  }

  async #read(url: string, fetch: Fetch, headers?: Record<string, string>) {
    const failed = new Event('error');
    try {
      const response = await fetch(url, {
        headers: { ...headers, accept: 'text/event-stream' },
        cache: 'no-store',
        signal: this.#abort.signal,
      });
      if (!response.ok || !response.body) {
        throw new Error(`live: stream answered ${response.status}`);
      }
      this.readyState = SOURCE_OPEN;
      this.#fire(new Event('open'));
      const events = response.body
        .pipeThrough<string>(new TextDecoderStream())
        .pipeThrough(new EventSourceParserStream());
      for await (const { event = 'message', data } of events) {
        this.#fire(new MessageEvent(event, { data }));
      }
    } catch (error) {
      Object.assign(failed, { error });
    }
    this.#fire(failed);
    this.close();
  }

  #fire(event: Event) {
    if (!this.#abort.signal.aborted) this.dispatchEvent(event);
  }

  close() {
    this.readyState = SOURCE_CLOSED;
    this.#abort.abort();
  }
}
