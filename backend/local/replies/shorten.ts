/** The beginning and end of a long text, with how much was left out between them. */
export function shorten(text: string, limit: number): string {
  if (text.length <= limit) return text;
  const half = limit / 2;
  const left = (text.length - 2 * half).toLocaleString('en');
  // Half a character would reach nobody as it was.
  const start = text.slice(0, half).replace(/[\ud800-\udbff]$/, '');
  const end = text.slice(-half).replace(/^[\udc00-\udfff]/, '');
  return `${start}\n… ${left} characters left out …\n${end}`;
}
