/** A sheet that comes up over a conversation and goes again, beside the same popup as a plain one. */

import { openConversation } from '#bench/conversation.page.tsx';
import { type Figure, median } from '#bench/figure.ts';
import { onTime, painted, timed } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';

/**
 * One conversation of this size stays behind both popups while they are measured.
 */
const ROWS = 1_000;
const ROUNDS = 10;
// Long enough for the slower of both to come to rest.
const FRAMES = 45;

const names = ['Reply', 'Copy', 'Pin', 'Mark as unread', 'Delete'];

type Presentation = 'popover' | 'sheet';

/**
 * Mounts one popup and measures it twice: the median time until an opening is painted, then how
 * smoothly frames come while it opens and closes. Only the presentation differs between the two
 * calls.
 */
async function openAndClose(presentation: Presentation) {
  const { container, unmount } = mount(
    <DropdownMenu presentation={presentation}>
      <DropdownMenuTrigger>Message</DropdownMenuTrigger>
      <DropdownMenuContent>
        {names.map((name) => (
          <DropdownMenuItem key={name}>{name}</DropdownMenuItem>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  // The same click opens a closed popup and closes an open one, so the steps below depend on
  // knowing which it is.
  const press = () => container.querySelector('button')?.click();
  const isShown = () => container.querySelector(':popover-open') !== null;
  // The first opening loads what it needs.
  press();
  while (!isShown()) await painted();
  press();
  while (isShown()) await painted();

  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    // Only the opening is timed. The wait after the second press makes sure that the next round
    // starts from a closed popup.
    times.push(await timed(press));
    press();
    while (isShown()) await painted();
  }
  // 900 frames with a press at every 45th make 20 presses, ten openings and ten closings, which
  // leaves the popup closed.
  const frames = await onTime(ROUNDS * 2 * FRAMES, (frame) => {
    if (frame % FRAMES === 0) press();
  });
  unmount();
  return { frames, shown: median(times) };
}

export default async function sheets(): Promise<Figure[]> {
  const { remove } = openConversation(ROWS);
  // Gives the conversation time to settle, so that its own first drawing doesn't fall into the
  // measurement.
  await new Promise((done) => setTimeout(done, 500));
  const bare = await openAndClose('popover');
  const ours = await openAndClose('sheet');
  remove();
  return [
    {
      name: 'frames of 100 on time, a sheet opened and closed',
      unit: 'count',
      ours: ours.frames,
      bare: bare.frames,
    },
    { name: 'open it, painted', unit: 'ms', ours: ours.shown, bare: bare.shown },
  ];
}
