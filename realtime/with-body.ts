/**
 * An answer whose body was read already. Put into a response of its own, a long one would be written and
 * read once more.
 */
export const withBody = (response: Response, body: string): Response =>
  Object.assign(response, { text: async () => body, json: async () => JSON.parse(body) });
