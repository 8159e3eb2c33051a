/** The code in an invite's link, or a code by itself. */
export function inviteCode(text: string): string | undefined {
  const typed = text.trim();
  return (
    /\/(?:invite|i)\/([a-z0-9]+)\/?$/i.exec(typed)?.[1] ?? /^[a-z0-9]{6,32}$/i.exec(typed)?.[0]
  );
}
