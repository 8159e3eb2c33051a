/**
 * Request rules that add the account's token to what the app's own pages send to the backend.
 *
 * Frames are left out: the document of a frame on the backend's host would carry the token too,
 * whoever put that frame there.
 */
const RESOURCES = [
  'csp_report',
  'font',
  'image',
  'media',
  'object',
  'other',
  'ping',
  'script',
  'stylesheet',
  'webbundle',
  'websocket',
  'webtransport',
  'xmlhttprequest',
];

export function bearerRules(pageHost: string, bearers: ReadonlyMap<string, string>) {
  return [...bearers].flatMap(([to, token], index) => {
    const { origin } = new URL(to);
    const sockets = origin.replace(/^http/, 'ws');
    return [origin, sockets].map((address, second) => ({
      id: 2 * index + second + 1,
      action: {
        type: 'modifyHeaders',
        requestHeaders: [{ header: 'authorization', operation: 'set', value: `Bearer ${token}` }],
      },
      condition: {
        // "|" stands for the address's very beginning, so that no longer host or port matches.
        urlFilter: `|${address}/`,
        initiatorDomains: [pageHost],
        resourceTypes: RESOURCES,
      },
    }));
  });
}
