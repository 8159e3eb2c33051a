/** Setup types a bot into its draft, on a page with the channels of a large server. */
import type { Figure } from '#bench/figure.ts';
import { onTime, placeLive } from '#bench/frames.ts';
import { BotDraft } from '#storybook/src/components/app/bot-setup/bot-draft.tsx';
import { FIELDS, typing } from '#storybook/src/components/app/bot-setup/draft-values.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  ContextMenu,
  ContextMenuContent,
  ContextMenuItem,
  ContextMenuTrigger,
} from '#storybook/src/components/ui/context-menu.tsx';
import '#storybook/src/styles.css';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';

/**
 * Both sides of the comparison get this many buttons.
 */
const CHANNELS = 200;
const TEXT = 'Greets whoever is new, shows them around, and asks what they like to repair.';
// Each field is typed in 18 steps of 28 ms, with a pause after it.
const FRAMES = 200;

/**
 * One agent for the whole module, handed to the draft on both draws.
 */
const screen = createAgent();
const nothing = () => {};
/**
 * Has one step for each field, and each sets the same text. It is built once, so the draft gets
 * the same object whenever it is drawn.
 */
const fill = {
  id: 'wren',
  live: true,
  steps: FIELDS.map((ref) => ({ ref, action: 'setValue', args: [TEXT] })),
};

const names = Array.from({ length: CHANNELS }, (_, index) => `channel-${index}`);

/**
 * Built once, outside of page, so both draws pass the very same elements. React can then skip the
 * channels when the fill arrives, and the measured frames aren't spent on rendering them again
 * from above.
 */
const channels = names.map((name) => (
  <ContextMenu key={name}>
    <ContextMenuTrigger>
      <Button variant="ghost">{name}</Button>
    </ContextMenuTrigger>
    <ContextMenuContent>
      <ContextMenuItem>Rename</ContextMenuItem>
    </ContextMenuContent>
  </ContextMenu>
));

async function filled() {
  const { container, draw, remove } = placeLive();
  const page = (fills: (typeof fill)[]) => (
    <div>
      {channels}
      <BotDraft screen={screen} fills={fills} changes={{}} onChanges={nothing} />
    </div>
  );
  // The first draw has no fills, which keeps the mounting of the channels and of the draft out of
  // the measurement.
  draw(page([]));
  const frames = await onTime(FRAMES, (frame) => {
    // Frame 0 hands over the fill, so typing starts inside the measured run.
    if (!frame) draw(page([fill]));
  });
  // A draft that stayed empty would leave the page idle and yield a fine but meaningless figure.
  // It is checked before remove, while the fields are still on the page.
  if (!container.querySelector('textarea')?.value) throw new Error('Nothing was typed');
  remove();
  return frames;
}

/** The same text set on plain fields, beside as many plain buttons. */
async function plain() {
  const container = document.createElement('div');
  const add = (tag: string) => container.appendChild(document.createElement(tag));
  for (const name of names) add('button').textContent = name;
  const fields = FIELDS.map(() => add('textarea') as HTMLTextAreaElement);
  document.body.append(container);
  // Lays all fields end to end in one list, so a field gets its whole text before the next one
  // starts.
  const steps = fields.flatMap((field) => typing(TEXT).map((text) => ({ field, text })));
  const frames = await onTime(FRAMES, (frame) => {
    // Shifting by one halves the frame, so each step lasts two frames: 6 and 7 both give step 3.
    // Over 200 frames this reaches index 99 at most, and frames beyond the end of the list change
    // nothing.
    const step = steps[frame >> 1];
    if (step) step.field.value = step.text;
  });
  container.remove();
  return frames;
}

/**
 * The draft is finished and removed before the plain fields are built, so neither run shares the
 * page with the other.
 */
export default async function botDraft(): Promise<Figure[]> {
  return [
    {
      name: 'frames of 100 on time while Setup types, beside 200 channels',
      ours: await filled(),
      bare: await plain(),
      unit: 'count',
    },
  ];
}
