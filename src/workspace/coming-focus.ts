/** What was just opened may take the focus only once it is drawn. Until then, nobody else gives it away. */
import type { Release } from '#common/releases.ts';

const coming = new Set<Release>();

export const isFocusComing = () => coming.size > 0;

export function announceFocus(): Release {
  const end = () => void coming.delete(end);
  coming.add(end);
  return end;
}
