/**
 * What around a sheet follows it: the page behind grows dim, and styles can go along by variables.
 *
 * During a motion nothing of this runs here. The browser gets each curve whole, as animations that begin
 * with the sheet's own or follow the same scroll position.
 */
import { ahead } from '#weftkit/core/foundation/kernel/styles.ts';
import { dimAmount, expandAmount, progressAmount } from '#weftkit/core/foundation/motion/curves.ts';
import { linearEasing } from '#weftkit/core/foundation/motion/spring.ts';
import { roundTo } from '#weftkit/core/foundation/number/numbers.ts';
import type { SheetMotion } from '#weftkit/core/foundation/popups/sheet/driver.ts';

/** Another element that goes along; its keyframes lead from the last snap point but one to the last. */
export type SheetOutlet = {
  readonly el: HTMLElement;
  readonly keyframes?: Readonly<Record<string, readonly (string | number)[]>> | undefined;
};

export type SheetEffectTargets = {
  readonly sheet: HTMLElement;
  backdrop(): HTMLElement | undefined;
  /** Dims the page by its own backdrop, where there's no element for that. */
  readonly dimmed: HTMLElement | undefined;
  outlets(): readonly SheetOutlet[];
  /** The sheets below this one, the nearest first. */
  ancestors(): readonly HTMLElement[];
  /** Hears how dim the page is at rest. */
  themeColor(dim: number): void;
};

type Values = { readonly dim: number; readonly progress: number; readonly expand: number };

const VARIABLES = {
  progress: '--drawer-progress',
  dim: '--drawer-dim',
  expand: '--drawer-expand',
} as const;
const STACK = '--drawer-stack';
const SAMPLE_MS = 1000 / 60;
const SCROLL_SAMPLES = 61;

export function createSheetEffects(targets: SheetEffectTargets) {
  const { sheet, dimmed } = targets;
  let snapExtents: readonly number[] = [1];
  let undimmedIndex = -1;
  let running: Animation[] = [];
  /** Keyframes that stand still, at the place that the sheet has for them. */
  const seeks = new Map<HTMLElement, Animation>();
  let isDestroyed = false;

  const compute = (extent: number): Values => ({
    dim: roundTo(dimAmount(extent, snapExtents, undimmedIndex), 4),
    progress: roundTo(progressAmount(extent, snapExtents), 4),
    expand: roundTo(expandAmount(extent, snapExtents), 4),
  });
  const followers = () => [sheet, ...targets.outlets().map(({ el }) => el)];

  function stop() {
    for (const animation of running.splice(0)) animation.cancel();
  }

  function stopSeeking() {
    for (const animation of seeks.values()) animation.cancel();
    seeks.clear();
  }

  function write(values: Values) {
    targets.backdrop()?.style.setProperty('opacity', String(values.dim));
    dimmed?.style.setProperty(VARIABLES.dim, String(values.dim));
    for (const element of followers()) {
      for (const [name, variable] of variables) {
        element.style.setProperty(variable, String(values[name]));
      }
    }
    writeStack(values.progress);
  }

  function writeStack(progress: number) {
    for (const [depth, element] of targets.ancestors().entries()) {
      const stack = depth + progress;
      if (stack) element.style.setProperty(STACK, String(stack));
      else element.style.removeProperty(STACK);
    }
  }

  /** At rest, an outlet is at one of its ends. */
  function rest({ dim, expand }: Values) {
    stopSeeking();
    for (const { el, keyframes = {} } of targets.outlets()) {
      for (const [name, steps] of Object.entries(keyframes)) {
        el.style.setProperty(dashed(name), String(steps.at(expand < 0.5 ? 0 : -1)));
      }
    }
    targets.themeColor(dim);
  }

  function seek({ expand }: Values) {
    for (const { el, keyframes } of targets.outlets()) {
      if (!keyframes) continue;
      const animation =
        seeks.get(el) ?? el.animate(framesOf(keyframes), { duration: 1000, fill: 'both' });
      seeks.set(el, animation);
      animation.pause();
      animation.currentTime = expand * 1000;
    }
  }

  /** Hands the browser everything that goes along with a motion. */
  function animate(motion: SheetMotion): Animation[] {
    const curves = sample(motion).map(compute);
    const easingOf = (name: keyof Values) => linearEasing(curves.map((values) => values[name]));
    const easings = {
      dim: easingOf('dim'),
      progress: easingOf('progress'),
      expand: easingOf('expand'),
    };
    const timing: KeyframeAnimationOptions =
      motion.type === 'settle'
        ? { duration: Math.max(1, motion.duration), fill: 'both' }
        : { timeline: motion.timeline, fill: 'both' };
    const play = (
      element: HTMLElement | undefined,
      keyframes: PropertyIndexedKeyframes,
      name: keyof Values,
      pseudoElement?: string,
    ) => {
      if (!element) return [];
      const easing = easings[name];
      const animation = element.animate(keyframes, { ...timing, easing, pseudoElement });
      if (motion.type === 'settle') animation.startTime = motion.startTime;
      return [animation];
    };
    return [
      ...play(targets.backdrop(), { opacity: [0, 1] }, 'dim'),
      ...play(dimmed, { opacity: [0, 1] }, 'dim', '::backdrop'),
      ...followers().flatMap((element) =>
        variables.flatMap(([name, variable]) => play(element, { [variable]: ['0', '1'] }, name)),
      ),
      ...targets
        .ancestors()
        .flatMap((element, depth) =>
          play(element, { [STACK]: [String(depth), String(depth + 1)] }, 'progress'),
        ),
      ...targets
        .outlets()
        .flatMap(({ el, keyframes }) => (keyframes ? play(el, framesOf(keyframes), 'expand') : [])),
    ];
  }

  return {
    compute,
    stop,

    /** `undimmedIndex` is the highest snap point at which the page behind can be used. */
    configure(next: { snapExtents: readonly number[]; undimmedIndex: number }) {
      snapExtents = next.snapExtents.length ? next.snapExtents : [1];
      undimmedIndex = next.undimmedIndex;
    },

    /** Follows a sheet that was put somewhere. */
    apply(extent: number, { rest: isResting = false } = {}) {
      if (isDestroyed) return;
      stop();
      const values = compute(extent);
      write(values);
      if (isResting) rest(values);
      else seek(values);
    },

    play(motion: SheetMotion) {
      if (isDestroyed) return;
      stop();
      stopSeeking();
      running = animate(motion);
      if (motion.type !== 'settle') return;
      // Underneath lies how it ends.
      const end = compute(motion.extentAt(motion.duration));
      write(end);
      rest(end);
      const batch = running;
      batch[0]?.finished.then(
        () => {
          if (running === batch) stop();
        },
        // It was called off.
        () => {},
      );
    },

    /** Lets the running motion begin at another time. */
    sync(startTime: number) {
      for (const animation of running) animation.startTime = startTime;
    },

    destroy() {
      isDestroyed = true;
      stop();
      stopSeeking();
      targets.backdrop()?.style.removeProperty('opacity');
      dimmed?.style.removeProperty(VARIABLES.dim);
      for (const element of followers()) {
        for (const [, variable] of variables) element.style.removeProperty(variable);
      }
      for (const { el, keyframes = {} } of targets.outlets()) {
        for (const name of Object.keys(keyframes)) el.style.removeProperty(dashed(name));
      }
      writeStack(0);
    },
  };
}

let isRegistered = false;

/** Makes numbers of the variables, so that they can be animated, before a sheet needs them. */
export function prepareVariables() {
  ahead(registerVariables);
}

export function registerVariables() {
  if (isRegistered) return;
  isRegistered = true;
  for (const name of [...Object.values(VARIABLES), STACK]) {
    try {
      CSS.registerProperty({ name, syntax: '<number>', inherits: false, initialValue: '0' });
    } catch {
      // The page has given the name a meaning of its own.
    }
  }
}

const variables = Object.entries(VARIABLES) as [keyof Values, string][];

/** Where the sheet is in the course of a motion, in even steps. */
function sample(motion: SheetMotion) {
  if (motion.type === 'timeline') {
    return Array.from({ length: SCROLL_SAMPLES }, (_, step) =>
      motion.extentAt(step / (SCROLL_SAMPLES - 1)),
    );
  }
  const steps = Math.max(1, Math.ceil(motion.duration / SAMPLE_MS));
  return Array.from({ length: steps + 1 }, (_, step) =>
    motion.extentAt((motion.duration * step) / steps),
  );
}

const framesOf = (keyframes: NonNullable<SheetOutlet['keyframes']>) =>
  Object.fromEntries(Object.entries(keyframes).map(([name, steps]) => [name, steps.map(String)]));

/** As styles write a name that scripts write without dashes. */
const dashed = (name: string) =>
  name.startsWith('--') ? name : name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
