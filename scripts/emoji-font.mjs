/**
 * The emoji font holds each picture twice. Chromium never looks at those in SVG, yet unpacks them: emoji
 * were boxes for half a second longer.
 */
const HEADER_BYTES = 44;
const ENTRY_BYTES = 20;

const aligned = (bytes) => Math.ceil(bytes / 4) * 4;

/** A font file of the kind "woff" without its table of SVG pictures. */
function withoutSvg(font) {
  const header = Buffer.from(font.subarray(0, HEADER_BYTES));
  const entries = Array.from({ length: header.readUInt16BE(12) }, (_, index) => {
    const at = HEADER_BYTES + index * ENTRY_BYTES;
    return Buffer.from(font.subarray(at, at + ENTRY_BYTES));
  }).filter((entry) => entry.toString('latin1', 0, 4) !== 'SVG ');

  let end = HEADER_BYTES + entries.length * ENTRY_BYTES;
  let unpacked = 12 + 16 * entries.length;
  const tables = entries.map((entry) => {
    const from = entry.readUInt32BE(4);
    const table = Buffer.alloc(aligned(entry.readUInt32BE(8)));
    font.copy(table, 0, from, from + entry.readUInt32BE(8));
    entry.writeUInt32BE(end, 4);
    end += table.length;
    unpacked += aligned(entry.readUInt32BE(12));
    return table;
  });
  header.writeUInt32BE(end, 8);
  header.writeUInt16BE(entries.length, 12);
  header.writeUInt32BE(unpacked, 16);
  return Buffer.concat([header, ...entries, ...tables]);
}

/** Slims the font in what is built; whoever works on the program reads it as it comes. */
export const emojiFont = () => ({
  name: 'emoji-font',
  generateBundle(_, bundle) {
    for (const file of Object.values(bundle)) {
      if (file.type !== 'asset' || !/emoji[^/]*\.woff$/.test(file.fileName)) continue;
      file.source = withoutSvg(Buffer.from(file.source));
    }
  },
});
