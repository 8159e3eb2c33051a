/** A new key by which the backend knows a repeated request from a second one. */
export function newClientKey(): string {
  // Only pages of a secure origin have `randomUUID`.
  return crypto.randomUUID?.() ?? randomHex(16);
}

function randomHex(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length));
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
