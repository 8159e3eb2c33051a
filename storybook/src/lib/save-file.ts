/** Long enough for the browser to take the file over. */
const KEPT_MS = 60_000;

/**
 * Saves what lies at an address of ours under a name.
 *
 * The page fetches it itself: followed as a link, the address opens in the system's browser, where
 * nobody is signed in.
 */
export async function saveFile(url: string, name: string) {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`"${name}" can't be read any more`);
  saveBlob(await response.blob(), name);
}

export function saveBlob(blob: Blob, name: string) {
  const address = URL.createObjectURL(blob);
  const link = document.createElement('a');
  link.href = address;
  link.download = name;
  link.click();
  setTimeout(() => URL.revokeObjectURL(address), KEPT_MS);
}
