/** The text of a `style` attribute; declarations without a value are left out. */
export function css(declarations: Readonly<Record<string, string | number | undefined>>): string {
  return Object.entries(declarations)
    .filter(([, value]) => value !== undefined)
    .map(([property, value]) => `${property}:${value}`)
    .join(';');
}

/** The declarations of a style text, each as its name and value. */
export function declarations(text: string) {
  return text
    .split(';')
    .map((declaration) => declaration.split(/:(.*)/s, 2).map((side) => side.trim()))
    .filter((sides): sides is [string, string] => sides.length === 2 && sides[0] !== '');
}

/** For what only assistive technologies and forms are to find. A position out of the way goes with it. */
export const VISUALLY_HIDDEN = {
  width: '1px',
  height: '1px',
  margin: '-1px',
  padding: 0,
  border: 0,
  overflow: 'hidden',
  'clip-path': 'inset(50%)',
  'white-space': 'nowrap',
};
