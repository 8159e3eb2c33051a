/** The sides of an anchor, and how a popup lines up with it. */

/** "start" and "end" lie where lines of text begin and end. */
export type Side = PhysicalSide | 'start' | 'end';
export type PhysicalSide = 'top' | 'bottom' | 'left' | 'right';
export type Align = 'start' | 'center' | 'end';

export const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;

export function physicalSide(side: Side, rtl = false): PhysicalSide {
  if (side === 'start') return rtl ? 'right' : 'left';
  if (side === 'end') return rtl ? 'left' : 'right';
  return side;
}

/** Only along a line of text does its direction count. */
export function physicalAlign(side: PhysicalSide, align: Align, rtl = false): Align {
  if (!rtl || !isVertical(side) || align === 'center') return align;
  return align === 'start' ? 'end' : 'start';
}

/** Whether a popup on this side stands above or below its anchor. */
export const isVertical = (side: Side) => side === 'top' || side === 'bottom';
