/*
 * Reads the theme's names out of the stylesheet and checks that cn knows them, so a name added
 * there but not in cn fails here.
 */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { cn } from '#storybook/src/lib/cn.ts';

const styles = readFileSync(new URL('../styles.css', import.meta.url), 'utf8');
const theme = styles.slice(styles.indexOf('@theme'));

test.each([
  { group: 'text', property: 'text' },
  { group: 'leading', property: 'leading' },
  { group: 'radius', property: 'rounded' },
  { group: 'shadow', property: 'shadow' },
  { group: 'spacing', property: 'px' },
  { group: 'transition-duration', property: 'duration' },
])('knows every name of the theme for $property', ({ group, property }) => {
  // Skips names set to "initial", and those with a double dash inside, which belong to another
  // name.
  const named = new RegExp(`^ {2}--${group}-([a-z0-9]+(?:-[a-z0-9]+)*):(?! initial)`, 'gm');
  const names = [...theme.matchAll(named)].map(([, name]) => name);
  // Without names the loop would check nothing and pass.
  expect(names.length).toBeGreaterThan(1);
  for (const name of names) {
    const own = `${property}-${name}`;
    expect(cn(own, 'text-muted-foreground')).toBe(`${own} text-muted-foreground`);
    expect(cn(`${property}-${names[0]}`, own)).toBe(own);
  }
});
