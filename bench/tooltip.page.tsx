import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import type { Bench } from '#bench/figure.ts';
import { Button } from '#weftkit/bindings/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';

const ROUNDS = 30;
const indexes = Array.from({ length: 300 }, (_, index) => index);
const nothing = () => {};

const plain = (index: number) => (
  <Button key={index} onClick={nothing}>
    Save
  </Button>
);
const explained = (index: number) => (
  <Tooltip key={index}>
    <TooltipTrigger render={<Button onClick={nothing} />}>Save</TooltipTrigger>
    <TooltipContent>Save the draft</TooltipContent>
  </Tooltip>
);

/** From the render call until every button has its place. What it leaves to do is done in between. */
async function timeMount(make: (index: number) => ReactNode) {
  const container = document.createElement('div');
  document.body.append(container);
  const root = createRoot(container);
  const begun = performance.now();
  flushSync(() => root.render(indexes.map(make)));
  container.getBoundingClientRect();
  const took = performance.now() - begun;
  await new Promise((done) => setTimeout(done));
  flushSync(() => root.unmount());
  container.remove();
  await new Promise((done) => setTimeout(done));
  return took;
}

const bench: Bench = async () => {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    times.ours.push(await timeMount(explained));
    times.bare.push(await timeMount(plain));
  }
  return [
    {
      name: 'mount 300 buttons with tooltips, beside buttons without',
      // Whatever else the machine does interrupts the longer work more often.
      ours: Math.min(...times.ours),
      bare: Math.min(...times.bare),
      unit: 'ms',
    },
  ];
};

export default bench;
