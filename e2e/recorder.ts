/*
 * Passes requests on to a backend and keeps the authorization that came with them. Plain requests
 * are sent on by Node's client and their answers streamed back, while upgrades, such as those of
 * WebSockets, are written by hand and then joined socket to socket. Both ways note the request
 * before anything leaves.
 */
import { request as ask, createServer, type IncomingMessage } from 'node:http';
import { type AddressInfo, connect } from 'node:net';

/** Stands before a backend and notes who asks it for what, with which right. */
export async function recordRequests(backend: string) {
  const { hostname, port } = new URL(backend);
  // By path with its query. A path that is asked for again keeps its latest authorization.
  const seen = new Map<string, string | undefined>();
  const note = ({ url = '', headers }: IncomingMessage) => seen.set(url, headers.authorization);

  const server = createServer((request, response) => {
    note(request);
    const { method, headers, url: path } = request;
    const onward = ask({ hostname, port, method, headers, path }, (answer) => {
      response.writeHead(answer.statusCode ?? 502, answer.headers);
      answer.pipe(response);
    });
    // A backend that fails looks like a broken connection, and a client that leaves ends the
    // request behind it, so no stream stays open for nobody.
    onward.on('error', () => response.destroy());
    response.on('close', () => onward.destroy());
    request.pipe(onward);
  });
  server.on('upgrade', (request, socket, head) => {
    note(request);
    const onward = connect(Number(port), hostname, () => {
      // Names and values take turns in one flat list: `['Host', 'a', 'Upgrade', 'websocket']`
      // gives `Host: a` and `Upgrade: websocket`. Spelling, order and repeated headers stay as
      // they came.
      const headers = request.rawHeaders.flatMap((name, index, all) =>
        index % 2 ? [] : [`${name}: ${all[index + 1]}`],
      );
      // The two empty strings make the text end in a blank line, which closes the headers.
      onward.write([`GET ${request.url} HTTP/1.1`, ...headers, '', ''].join('\r\n'));
      // What the client sent right behind its headers was already read, and has to go ahead of
      // what the pipe brings.
      onward.write(head);
      socket.pipe(onward).pipe(socket);
    });
    // Without a listener, a connection that is reset would throw and end the whole test run.
    for (const end of [socket, onward]) end.on('error', () => {});
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));

  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** The authorization of each path that was asked for; none where there was none. */
    seen,
    close() {
      // Takes no new connections. Those still open would keep the server from ending, so they are
      // cut next.
      server.close();
      server.closeAllConnections();
    },
  };
}
