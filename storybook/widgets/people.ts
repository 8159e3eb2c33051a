/** People to show widgets with: names are long, short, and of many scripts. */

import { initials } from '#storybook/src/lib/look/initials.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';

/**
 * Derives initials and tint from the name, so they always fit it. `extra` is spread last and wins
 * over all three.
 */
const person = (name: string, extra: Partial<MemberLook> = {}): MemberLook => ({
  name,
  initials: initials(name),
  tint: tint(name),
  ...extra,
});

/**
 * The only one with a picture; the others have to be drawn from initials and tint, or from a seed.
 * The drawing is encoded because its colours contain "#".
 */
export const maud = person('Maud Okafor', {
  online: true,
  image: `data:image/svg+xml,${encodeURIComponent(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40"><path fill="#e9b7a4" d="M0 0h40v40H0z"/><path d="M11 19h18l-2.6 14H13.600z" fill="#8d3f31"/><path fill="#a9503e" d="M9.500 16h21v4.600h-21z"/><path d="M20 16c0-5-5-7-9-6 1 4 5 7 9 6zm0-1c0-6 4-9 9-9 0 5-4 9-9 9z" fill="#2f5f4e"/></svg>',
  )}`,
});
export const tomasz = person('Tomasz Wójcik', { online: true, status: 'idle' });
export const yusuf = person('يوسف حداد', { online: true, status: 'dnd' });
export const daphne = person('Δάφνη Παππά', { online: true, status: 'invisible' });
/**
 * No extras at all: `online` is absent, not false.
 */
export const priya = person('Priya Raman');
/**
 * Bots bypass `person`: they carry a seed and have neither initials nor tint.
 */
export const pip: MemberLook = { name: 'Pip', bot: true, seed: 'comet' };
export const fern: MemberLook = { name: 'Fern', bot: true, seed: 'fern', mood: 'replying' };
/**
 * One word without a space, so a line can't break between words.
 */
export const endless = person('Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunter');
