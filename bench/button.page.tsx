/*
 * Times how long 1,000 kit buttons take to mount beside plain ones, and counts what renders when a
 * single counter among 1,000 changes. Both kinds of button get the same text and handlers, so the
 * difference is the kit's own work.
 */
import type { ComponentProps } from 'react';
import { flushSync } from 'react-dom';
import { type Bench, median } from '#bench/figure.ts';
import { mount, timeMount } from '#bench/mount.ts';
import { Button } from '#weftkit/bindings/button.tsx';
import { createController } from '#weftkit/core/foundation/kernel/controller.ts';
import { Counter, type counter } from '#weftkit/testing/counter.ts';

const COUNT = 1000;
const ROUNDS = 30;
const indexes = Array.from({ length: COUNT }, (_, index) => index);
const nothing = () => {};

/**
 * A component as well, so the plain side also pays for one component call per button.
 */
const PlainButton = (props: ComponentProps<'button'>) => <button type="button" {...props} />;

const kitButton = (index: number) => (
  <Button key={index} onClick={nothing} onKeyDown={nothing} onKeyUp={nothing}>
    Save
  </Button>
);
const plainButton = (index: number) => (
  <PlainButton key={index} onClick={nothing} onKeyDown={nothing} onKeyUp={nothing}>
    Save
  </PlainButton>
);

function countRenders() {
  let renders = 0;
  const controller = createController<ReturnType<typeof counter>['api']>();
  // Just the counter at 500 gets the controller; spreading false adds no props to the others.
  const { unmount } = mount(
    indexes.map((index) => (
      <Counter.Root key={index} {...(index === 500 && { controller })}>
        <Counter.Step>
          {({ value }) => {
            renders++;
            return value;
          }}
        </Counter.Step>
      </Counter.Root>
    )),
  );
  renders = 0;
  // Renders at once, before the page is unmounted and the count returned. The reset above has
  // dropped the renders of mounting.
  flushSync(() => controller.step());
  unmount();
  return renders;
}

const bench: Bench = async () => {
  const times = { ours: [] as number[], bare: [] as number[] };
  // The two kinds take turns, so a slow spell of the machine is likely to touch both.
  for (let round = 0; round < ROUNDS; round++) {
    times.ours.push(await timeMount(indexes.map(kitButton)));
    times.bare.push(await timeMount(indexes.map(plainButton)));
  }
  return [
    {
      name: 'mount 1,000 buttons, up to their layout',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
    },
    { name: 'change one counter of 1,000', ours: countRenders(), bare: 1, unit: 'renders' },
  ];
};

export default bench;
