import { hash } from '#common/hash.ts';

/** A person's or a server's own colour: pale and translucent, so that text reads over it in both themes. */
export function tint(id: string): string {
  return `oklch(0.65 0.085 ${hash(id) % 360} / 0.3)`;
}
