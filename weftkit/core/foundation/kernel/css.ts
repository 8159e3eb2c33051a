/** The text of a `style` attribute; declarations without a value are left out. */
export function css(declarations: Readonly<Record<string, string | number | undefined>>): string {
  return Object.entries(declarations)
    .filter(([, value]) => value !== undefined)
    .map(([property, value]) => `${property}:${value}`)
    .join(';');
}
