/**
 * Words a byte count in steps of 1024: 1536 reads "2 KB".
 */
const KB = 1024;
const MB = KB * KB;

/** "310 B", "12 KB", "1.5 MB" */
export function bytes(size: number): string {
  if (size < KB) return `${size} B`;
  return size < MB ? `${Math.round(size / KB)} KB` : `${(size / MB).toFixed(1)} MB`;
}
