/*
 * Mounts 300 buttons with tooltips and 300 without, in turns over 30 rounds, and reports the
 * shortest time of each kind.
 */
import type { Bench } from '#bench/figure.ts';
import { timeMount } from '#bench/mount.ts';
import { Button } from '#weftkit/bindings/button.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#weftkit/bindings/tooltip.tsx';

const ROUNDS = 30;
const indexes = Array.from({ length: 300 }, (_, index) => index);
const nothing = () => {};

/**
 * Has the same label and handler as the explained one, so what differs between the two times is
 * the tooltip.
 */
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

const bench: Bench = async () => {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    // The elements are made before timeMount is called, so making them isn't part of what it can
    // time.
    times.ours.push(await timeMount(indexes.map(explained)));
    times.bare.push(await timeMount(indexes.map(plain)));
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
