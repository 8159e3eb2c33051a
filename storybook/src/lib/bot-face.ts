/**
 * Draws a bot's face from a text: the same text gives the same glyph on every machine.
 *
 * The drawing's origin is its middle; it reaches 12 units to each side.
 */
import { hash } from '#common/hash.ts';

type Shape = {
  readonly kind: 'circle' | 'ellipse' | 'rect';
  readonly attributes: Readonly<Record<string, string | number>>;
};

/**
 * The order of these lists is part of every face: moving an entry gives existing texts another
 * look.
 */
const HUES = [330, 270, 200, 160, 40, 20, 240];
const LIGHTNESS = [0.78, 0.64, 0.5];
const RINGS = [10, 6.5, 3];

/** The shade of the part with this number. */
type Shades = (part: number) => string;

/** Later shapes lie over earlier ones. */
export function faceShapes(seed: string): Shape[] {
  const number = hash(seed);
  // `number` has to be unsigned, as a negative remainder would find no hue. For the empty text
  // 2166136261 % 7 is 2, which is hue 200.
  const hue = HUES[number % 7];
  const shadeCount = 1 + ((number >>> 3) % 3);
  // Parts beyond the shade count start over: with two shades, parts 0, 1 and 2 get 0.78, 0.64 and
  // 0.78.
  const shades: Shades = (part) => `oklch(${LIGHTNESS[part % shadeCount]} 0.15 ${hue})`;
  const count = 3 + ((number >>> 5) % 3);
  // The 8 has to match the length of `FAMILIES`; an index past its end would give an empty face.
  return FAMILIES[(number >>> 7) % 8]?.(shades, count) ?? [];
}

const FAMILIES: readonly ((shades: Shades, count: number) => Shape[])[] = [
  function petals(shades, count) {
    const ring = around(count, (i) =>
      circle({ cy: -4.6, r: 6, fill: shades(i), opacity: 0.75 }, turn(i, count)),
    );
    return [...ring, circle({ r: 2, fill: shades(count) })];
  },

  function dots(shades) {
    const places = [-6, 0, 6];
    return places.flatMap((cy) =>
      places.map((cx) => {
        // 0 in the middle, 1 on an edge, 2 in a corner, which take shades 1, 0 and 2. The turn by
        // 45 degrees then stands the grid on its corner.
        const offCentre = Number(cx !== 0) + Number(cy !== 0);
        const shade = shades([1, 0, 2][offCentre] ?? 0);
        return circle({ cx, cy, r: offCentre ? 1.7 : 2.6, fill: shade }, 45);
      }),
    );
  },

  function turnedSquares(shades, count) {
    // A square looks the same after 90 degrees, so the turns are spread over a quarter: three
    // squares stand at 0, 30 and 60.
    return around(count, (i) =>
      square(14, { x: -7, rx: 2.5, ...outline(shades(i), 1.8) }, (i * 90) / count),
    );
  },

  function target(shades) {
    return RINGS.map((r, i) => circle({ r, ...outline(shades(i), 2) }));
  },

  function flower(shades, count) {
    return around(count + 1, (i) => ({
      kind: 'ellipse',
      attributes: {
        cx: 0,
        cy: -5,
        rx: 3,
        ry: 6,
        fill: shades(i),
        opacity: 0.75,
        ...turned(turn(i, count + 1)),
      },
    }));
  },

  function beads(shades, count) {
    const ring = around(count + 4, (i) =>
      circle({ cy: -8, r: 1.8, fill: shades(i) }, turn(i, count + 4)),
    );
    return [...ring, circle({ r: 4, fill: shades(1) })];
  },

  function diamonds(shades) {
    // The largest comes first, or it would cover the others. `r` is about half the diagonal: 10
    // gives a side of 14.2, starting at -7.14.
    return RINGS.map((r, i) => square(r * 1.42, { x: -r / 1.4, rx: 1, fill: shades(i) }, 45));
  },

  function twins(shades) {
    return [-3.5, 3.5].map((cx, i) => circle({ cx, r: 6.5, fill: shades(i), opacity: 0.75 }));
  },
];

const around = (count: number, draw: (index: number) => Shape) =>
  Array.from({ length: count }, (_, index) => draw(index));

const turn = (index: number, count: number) => (index * 360) / count;

const turned = (degrees: number) => ({ transform: `rotate(${degrees})` });

const outline = (stroke: string, strokeWidth: number) => ({ fill: 'none', stroke, strokeWidth });

function circle(attributes: Shape['attributes'], degrees = 0): Shape {
  // `attributes` may move the centre, but the rotation stays about the origin, so a part set off
  // centre travels around the middle.
  return { kind: 'circle', attributes: { cx: 0, cy: 0, ...attributes, ...turned(degrees) } };
}

function square(side: number, attributes: Shape['attributes'], degrees = 0): Shape {
  // `x` serves as `y` too, so a square is centred only where `x` is minus half its side, like -7
  // for 14.
  const { x = 0 } = attributes;
  return {
    kind: 'rect',
    attributes: { ...attributes, y: x, width: side, height: side, ...turned(degrees) },
  };
}
