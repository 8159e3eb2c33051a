import { onTestFinished } from 'vitest';

/**
 * Keeps what is asked of a procedure in the page, until the release. The backend could only hold back
 * its answer: what was asked would be done, and told to everybody.
 */
export function holdRequests(procedure: string): () => void {
  const { fetch } = window;
  const { promise, resolve } = Promise.withResolvers<void>();
  window.fetch = async (address, options) => {
    if (`${address}`.endsWith(`/${procedure}`)) await promise;
    return fetch(address, options);
  };
  onTestFinished(() => {
    window.fetch = fetch;
  });
  return resolve;
}
