/** Whether a picture may have many frames, as its first bytes tell. */
export function isMovingPicture(bytes: Uint8Array): boolean {
  const begins = String.fromCharCode(...bytes.subarray(0, 64));
  if (begins.startsWith('GIF8')) return true;
  if (begins.startsWith('RIFF')) return begins.slice(12, 16) === 'VP8X' && !!((bytes[20] ?? 0) & 2);
  if (begins.startsWith('\x89PNG')) return isMovingPng(bytes);
  return begins.slice(4, 8) === 'ftyp' && begins.includes('avis');
}

/** Honest ones have a few before their first frame. */
const MOST_CHUNKS = 10_000;

/** It says so before its first frame. */
function isMovingPng(bytes: Uint8Array): boolean {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  for (let at = 8, chunks = 0; at + 8 <= bytes.length; at += 12 + view.getUint32(at)) {
    if (++chunks > MOST_CHUNKS) return true;
    const kind = String.fromCharCode(...bytes.subarray(at + 4, at + 8));
    if (kind === 'acTL') return true;
    if (kind === 'IDAT') return false;
  }
  return false;
}
