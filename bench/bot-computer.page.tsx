/** The tabs of a bot's computer that has done and keeps a lot, beside the same text as plain HTML. */
import type { Figure } from '#bench/figure.ts';
import { onTime, timePainted } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import { Files } from '#storybook/src/components/app/bot-computer/files.tsx';
import { Highlighted } from '#storybook/src/components/app/bot-computer/highlighted.tsx';
import { Terminal } from '#storybook/src/components/app/bot-computer/terminal.tsx';
import '#storybook/src/styles.css';

/**
 * Steps and files share this count, which the names of the figures repeat in words.
 */
const COUNT = 1_000;
const LARGEST = 204_800;
// Long enough for the colours to come, and for all that follows from them.
const FRAMES = 300;

/**
 * Every third step, from index 0, is a read and the others are exec, so both kinds are drawn. Each
 * output has two lines: step 4 gives "4 notes/4.md" and "4 in all".
 */
const steps = Array.from({ length: COUNT }, (_, index) => ({
  id: `${index}`,
  tool: index % 3 ? 'exec' : 'read',
  arg: `wc -l notes/${index}.md`,
  status: 'done' as const,
  output: `${index} notes/${index}.md\n${index} in all`,
}));

const files = Array.from({ length: COUNT }, (_, index) => ({
  path: `/workspace/notes/${index}.md`,
  size: index,
}));

/**
 * Serves as an idle callback and also as the unmount that framesWith holds until something is
 * shown.
 */
const nothing = () => {};
const none = async () => null;

const BOX = { height: 600, width: 800, overflow: 'auto' } as const;

/**
 * Puts each text into a pre of its own, in a box as large as BOX. The sizes are strings with px
 * here, since a DOM style takes no bare numbers as React does. The result has the same unmount as
 * that of mount, so both can be handed to the same timers.
 */
function plain(lines: string[]) {
  const container = document.createElement('div');
  Object.assign(container.style, { height: '600px', width: '800px', overflow: 'auto' });
  for (const line of lines)
    container.append(Object.assign(document.createElement('pre'), { textContent: line }));
  document.body.append(container);
  return { unmount: () => container.remove() };
}

/**
 * Shows the content in frame 0, within the measured run, so the work of mounting it counts along
 * with all that follows. It is taken away after the last frame, when the measurement is over.
 */
async function framesWith(show: () => { unmount: () => void }) {
  let unmount = nothing;
  const frames = await onTime(FRAMES, (frame) => {
    if (!frame) ({ unmount } = show());
  });
  unmount();
  return frames;
}

const code = 'export const tools = readTools({ late: true, days: 14 }); // who has it?\n'
  .repeat(LARGEST / 74)
  .slice(0, LARGEST);
/**
 * One unbroken run without spaces or line ends, so the highlighter gets a single very long word in
 * place of many short ones.
 */
const word = '_'.repeat(64_000);

/**
 * The path ends in .ts for both texts, so the underscores are coloured as code as well.
 */
const coloured = (text: string) =>
  framesWith(() =>
    mount(
      <pre style={BOX}>
        <Highlighted path="/workspace/tools.ts" text={text} />
      </pre>,
    ),
  );

/**
 * The awaits in this array run from top to bottom, one at a time. Started together, the
 * measurements would compete for the same thread and spoil each other's times.
 */
export default async function botComputer(): Promise<Figure[]> {
  return [
    {
      name: 'a terminal of 1,000 steps, painted',
      ours: await timePainted(() =>
        mount(
          <div style={BOX}>
            <Terminal steps={steps} working={false} />
          </div>,
        ),
      ),
      bare: await timePainted(() => plain(steps.map(({ arg, output }) => `$ ${arg}\n${output}`))),
      unit: 'ms',
    },
    {
      name: 'a list of 1,000 files, painted',
      ours: await timePainted(() =>
        mount(
          <div style={BOX}>
            <Files
              files={files}
              path={undefined}
              onPath={nothing}
              onRefresh={nothing}
              onRead={none}
              onDownload={none}
            />
          </div>,
        ),
      ),
      bare: await timePainted(() => plain(files.map(({ path }) => path))),
      unit: 'ms',
    },
    {
      name: 'frames of 100 on time while the largest file gets its colours',
      ours: await coloured(code),
      bare: await framesWith(() => plain([code])),
      unit: 'count',
    },
    {
      name: 'the same for 64,000 underscores',
      ours: await coloured(word),
      bare: await framesWith(() => plain([word])),
      unit: 'count',
    },
  ];
}
