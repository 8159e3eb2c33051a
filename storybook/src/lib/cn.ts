import { type ClassNameValue, extendTailwindMerge } from 'tailwind-merge';

const TEXTS = [
  'avatar',
  'tiny',
  'caption',
  'note',
  'body',
  'read',
  'title',
  'subject',
  'heading',
  'welcome',
  'figure',
];

/**
 * Joins class names; of two that say the same thing the later one holds.
 *
 * It has to know the theme's own names: it would take `text-note` for a colour, and drop it before
 * the next one.
 */
export const cn: (...classes: ClassNameValue[]) => string = extendTailwindMerge({
  extend: {
    theme: {
      text: TEXTS,
      leading: TEXTS,
      radius: ['row', 'composer', 'sheet', 'monitor', 'bezel', 'tube'],
      shadow: [
        'sheet',
        'slip',
        'float',
        'tools',
        'dialog',
        'drawer',
        'knob',
        'keycap',
        'case',
        'bezel',
        'tube',
        'lamp',
      ],
      spacing: ['margin', 'face', 'gap', 'text-edge'],
      container: ['measure'],
    },
    classGroups: { duration: [{ duration: ['quick', 'move'] }] },
  },
});
