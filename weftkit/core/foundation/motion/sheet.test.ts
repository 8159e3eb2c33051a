/*
 * Checks the arithmetic behind a draggable sheet first, then the state machine that uses it. The
 * early tests call the spring, projection, snap point and dimming functions with plain numbers.
 * The later ones go through `createSheet`, which holds the machine's state between events and
 * hands back each step's effects as strings. Time is an argument throughout, so no test waits for
 * a real animation. Pointer positions grow downward while extents grow upward, so a larger `y`
 * means a smaller sheet.
 */
import { expect, test } from 'vitest';
import { dimAmount, expandAmount, progressAmount } from '#weftkit/core/foundation/motion/curves.ts';
import { currentMotion, initialState, next } from '#weftkit/core/foundation/motion/machine.ts';
import { sheetPhysics } from '#weftkit/core/foundation/motion/physics.ts';
import { chooseSnapTarget } from '#weftkit/core/foundation/motion/projection.ts';
import type {
  ScrollEnds,
  SheetConfig,
  SheetMachineEvent,
} from '#weftkit/core/foundation/motion/sheet-types.ts';
import { resolveSnapPoints } from '#weftkit/core/foundation/motion/snap-points.ts';
import {
  settleTime,
  solveSpring,
  springLinearEasing,
} from '#weftkit/core/foundation/motion/spring.ts';

const physics = sheetPhysics.ios;
const { response, dampingRatio, momentumDampingRatio } = physics;

// `settleTime` tries whole milliseconds from 0 and needs both position and speed within tolerance.
// The nudge starts on its target, but a speed of 1 is above 0.02, so it still takes time; with no
// distance and no speed the answer is 0.
test.each([
  { name: 'a settle', ratio: dampingRatio, from: -100, velocity: 0, time: 403 },
  { name: 'an opening', ratio: dampingRatio, from: -520, velocity: 0, time: 502 },
  { name: 'a nudge', ratio: momentumDampingRatio, from: 0, velocity: -1, time: 295 },
  { name: 'nothing', ratio: dampingRatio, from: 0, velocity: 0, time: 0 },
])('$name takes $time ms by the spring', ({ ratio, from, velocity, time }) => {
  expect(settleTime(solveSpring(response, ratio, from, velocity))).toBe(time);
});

// The ratios reach all three solutions in `solveSpring`: 0.5 and 0.88 swing, 1 has its own
// formula, and 1.4 creeps back without swinging.
test.each([0.5, 0.88, 1, 1.4])('a spring with damping %d moves as fast as it says', (ratio) => {
  const spring = solveSpring(response, ratio, -200, 3);
  expect([spring.position(0), spring.velocity(0)]).toEqual([-200, expect.closeTo(3, 9)]);
  const step = 1e-4;
  for (const time of [10, 80, 300]) {
    // The velocity formulas are written out by hand, so they are held against the slope of the
    // position over a ten-thousandth of a millisecond.
    const slope = (spring.position(time + step) - spring.position(time)) / step;
    expect(spring.velocity(time)).toBeCloseTo(slope, 3);
  }
});

test('an animation follows the spring', () => {
  const spring = solveSpring(response, 1, -100, 0);
  // The displacement of -100 has to be `from - to`, or the first stop would not be 0. Samples come
  // every 1000 / 120 ms, so 403 ms gives 49 of them, and the closing 1 makes 50.
  const stops = springLinearEasing(spring, 0, 100, 403).slice('linear('.length, -1).split(', ');
  expect(stops).toHaveLength(50);
  expect([...stops.slice(0, 4), ...stops.slice(-2)].map(Number)).toEqual([
    0, 0.0107, 0.0387, 0.0789, 0.9948, 1,
  ]);
});

test.each([
  { name: 'a throw from a snap point', extent: 300, velocity: 1, to: 600 },
  { name: 'a throw the other way', extent: 300, velocity: -1, to: 0 },
  { name: 'a slow release', extent: 290, velocity: 0.4, to: 300 },
  { name: 'a hard throw', extent: 100, velocity: 8, to: 600 },
  { name: 'one that may pass nothing', extent: 100, velocity: 8, skips: false, to: 300 },
  { name: 'a throw with nothing beyond', extent: 600, velocity: 1, to: 600 },
])('$name goes to $to', ({ extent, velocity, to, skips = true }) => {
  // `chooseSnapTarget` answers with an index into this list, not with an extent. A positive
  // velocity makes the sheet taller.
  const candidates = [0, 300, 600];
  const { projectionRate: rate, minFlingVelocity } = physics;
  const release = { extent, velocity, candidates, rate, minFlingVelocity, skipSnapPoints: skips };
  expect(candidates[chooseSnapTarget(release)]).toBe(to);
});

// Half of 800 is 400, but content of 300 caps it, so 0.5 and 1 fall together and the name given
// last stays. 0 and 'abc' are dropped, since neither 0 nor NaN is above 0. 200 and 200.6 are less
// than a pixel apart and merge at the larger extent.
test.each([
  { values: [0.5, 1], content: 300, points: [['1', 300]] },
  { values: [1, 0.5], content: 300, points: [['0.5', 300]] },
  {
    values: [0.5, 1],
    content: 700,
    points: [
      ['0.5', 400],
      ['1', 700],
    ],
  },
  {
    values: ['25%', '10rem', 240, 0, 'abc', 'content'],
    content: 900,
    points: [
      ['10rem', 160],
      ['25%', 200],
      ['240', 240],
      ['content', 900],
    ],
  },
  { values: [200, 200.6], content: 900, points: [['200.6', 200.6]] },
])('snap points $values of $content px', ({ values, content, points }) => {
  const resolved = resolveSnapPoints(values, { container: 800, content, rootFontSize: 16 });
  expect(resolved.map(({ id, extent }) => [id, extent])).toEqual(points);
});

test('the page grows dim up to the first snap point that covers it', () => {
  const extents = [300, 600];
  // Gives dim, progress and expansion in that order. `undimmed` is the index of the last snap
  // point that leaves the page clear: with 0, dimming runs from 300 to 600, so 450 gives 0.5.
  const at = (extent: number, undimmed?: number) => [
    dimAmount(extent, extents, undimmed),
    progressAmount(extent, extents),
    expandAmount(extent, extents),
  ];
  expect([0, 150, 450, 600].map((extent) => at(extent))).toEqual([
    [0, 0, 0],
    [0.5, 0.25, 0],
    [1, 0.75, 0.5],
    [1, 1, 1],
  ]);
  expect([300, 450, 600].map((extent) => at(extent, 0)[0])).toEqual([0, 0.5, 1]);
  // With a single snap point, expansion counts from 0, so 200 of 400 is half.
  expect(expandAmount(200, [400])).toBe(0.5);
});

type Hand = { readonly pointer?: 'touch' | 'mouse'; readonly scroll?: ScrollEnds };

/** A sheet at its first snap point, and a hand that begins at 500. */
function createSheet(config: Partial<SheetConfig> = {}, { pointer = 'touch', scroll }: Hand = {}) {
  const all: SheetConfig = {
    snapPoints: [{ id: 'whole', extent: 400 }],
    ...{ dimension: 800, dismissible: true, expandOnScroll: true, physics },
    ...config,
  };
  // The cast widens the type to all states that `next` may return, so that later steps can be
  // assigned.
  let state = initialState(all.snapPoints[0]?.extent ?? 0, 0) as ReturnType<typeof next>['state'];
  const send = (event: SheetMachineEvent) => {
    const step = next(state, event, all);
    state = step.state;
    // An effect becomes its values in property order, so the tests depend on the order in which
    // the machine writes those properties.
    return step.effects.map((effect) => Object.values(effect).join(' '));
  };
  return {
    send,
    state: () => state,
    down: (time = 0) => send({ type: 'down', time, x: 0, y: 500, pointer }),
    move: (y: number, { x = 0, ends = scroll } = {}) =>
      send({ type: 'move', time: 0, x, y, scroll: ends }),
    up: (velocity = 0, time = 0) => send({ type: 'up', time, velocity }),
  };
}

// The first 8 pixels of a touch only decide what the gesture is: 20 down takes 12 from 400. Above
// the last snap point the sheet resists, so 32 up adds 15.72 rather than 24.
test.each([
  { name: 'a hand that trembles', moves: [[505, 3]], phase: 'pending', extent: 400 },
  { name: 'one that goes across', moves: [[508, 9]], phase: 'idle', extent: 400 },
  { name: 'one that pulls down', moves: [[520, 8]], phase: 'dragging', extent: 388 },
  { name: 'one that pulls past the edge', moves: [[990, 0]], phase: 'dragging', extent: 0 },
  { name: 'one that pulls up', moves: [[468, 0]], phase: 'dragging', extent: 415.72 },
])('$name leaves a sheet $phase at $extent', ({ moves, phase, extent }) => {
  const sheet = createSheet();
  sheet.down();
  for (const [y = 0, x = 0] of moves) sheet.move(y, { x });
  expect(sheet.state()).toMatchObject({ phase, extent: expect.closeTo(extent, 1) });
});

test('a throw closes a sheet, but for one that nobody may close', () => {
  const open = createSheet();
  open.down();
  open.move(550);
  expect(open.up(1)).toEqual([expect.stringContaining('settle 358 0'), 'dismiss swipe']);

  const kept = createSheet({ dismissible: false });
  kept.down();
  kept.move(900);
  // A sheet that can't be dismissed resists downward too: a pull of 400 pixels costs it less than
  // 24.
  expect(kept.state().extent).toBeGreaterThan(376);
  expect(kept.up(1)).toEqual([expect.stringMatching(/^settle .* 400 /), 'attempt-dismiss swipe']);
  // Ends the settle, so that the next press meets a sheet at rest. The slow pull after it yields a
  // single effect, without another attempt to dismiss.
  kept.send({ type: 'settled' });
  kept.down();
  kept.move(520);
  expect(kept.up()).toHaveLength(1);
});

test('a hand stops a sheet where it is, and whoever turns it back is heard', () => {
  const snapPoints = [
    { id: 'half', extent: 300 },
    { id: 'whole', extent: 600 },
  ];
  const sheet = createSheet({ snapPoints });
  const go = (id: string, time: number) =>
    sheet.send({ type: 'snap-to', time, id, reason: 'imperative' });
  expect(go('whole', 0).at(-1)).toBe('snap whole imperative');
  // Read before the second command replaces the motion. The press at the same 60 ms must find the
  // sheet exactly here, so turning around makes no jump.
  const { extent } = currentMotion(sheet.state(), 60);
  expect(go('half', 60).at(-1)).toBe('snap half imperative');
  expect(sheet.down(60)).toEqual([`move ${extent}`]);
  expect(sheet.up()).toHaveLength(1);
});

const middle = { atStart: false, atEnd: false };

test('content scrolls back to its start before a finger has the sheet', () => {
  const sheet = createSheet({}, { scroll: middle });
  sheet.down();
  expect(sheet.move(520)).toEqual([]);
  expect(sheet.state().phase).toBe('scrolling');
  sheet.move(600, { ends: { atStart: true, atEnd: false } });
  // Only the 30 pixels since the content reached its start move the sheet; the way from 500 to 600
  // is not made up for.
  expect(sheet.move(630, { ends: { atStart: true, atEnd: false } })).toEqual(['move 370']);
});

test('a mouse scrolls the content itself, and a sheet that opened first takes the rest', () => {
  const sheet = createSheet({}, { pointer: 'mouse', scroll: middle });
  sheet.down();
  // A mouse gives up 4 pixels rather than 8, so 24 down scrolls by 20 toward the start.
  expect(sheet.move(524)).toEqual(['scroll -20']);
  expect(sheet.move(530, { ends: { atStart: true, atEnd: false } })).toEqual(['move 394']);

  const snapPoints = [
    { id: 'half', extent: 300 },
    { id: 'whole', extent: 400 },
  ];
  const small = createSheet({ snapPoints }, { scroll: middle });
  small.down();
  expect(small.move(400)).toEqual(['move 392']);
  // The sheet takes the 8 pixels it lacks to 400, and the other 12 of the 20 scroll the content.
  expect(small.move(380)).toEqual(['move 400', 'scroll 12']);
  expect(small.up(-1)).toEqual(['fling-scroll 1', 'snap whole swipe']);
});
