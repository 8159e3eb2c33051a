/*
 * Measures how long a typed letter takes to be painted in a list of 500 made-up models, in the
 * real settings and in a bare HTML table. `timeLetters` drives both in the same way: it needs
 * nothing but a container with an `input` in it. The settings are unmounted before the table is
 * built, so the two are never in the document together. Each list of times then yields two
 * figures, its median and its largest value.
 */
import { type Figure, median } from '#bench/figure.ts';
import { painted, timed } from '#bench/frames.ts';
import { mount } from '#bench/mount.ts';
import type { BotModel } from '#common/routing/models.ts';
import { ModelSettings } from '#storybook/src/components/app/model-settings/model-settings.tsx';
import '#storybook/src/styles.css';
import { writeValue } from '#weftkit/core/foundation/forms/field-value.ts';

const ROUNDS = 12;
const MAKERS = ['anthropic', 'openai', 'google', 'meta', 'mistral', 'qwen', 'deepseek', 'cohere'];

/**
 * Index 9 becomes `openai/model-9`, as 9 % 8 is 1, and has a gateway as 9 is odd. For an even
 * index the spread gets 0 and adds no property.
 */
const models: BotModel[] = Array.from({ length: 500 }, (_, index) => {
  const provider = MAKERS[index % MAKERS.length] ?? '';
  return {
    id: `${provider}/model-${index}`,
    name: `Model ${index}`,
    provider,
    ...(index % 2 && { gateway: 'vercel' }),
  };
});

const connections = ['cloudflare', 'vercel'].map((id) => ({ id, label: id, provider: id }));

/** From the press of a key until it shows in the field, with a letter more each time. */
async function timeLetters(container: Element) {
  const field = container.querySelector('input');
  if (!field) throw new Error('No field to type in');
  const type = (text: string) => writeValue(field, text, { asUser: true });
  const times: number[] = [];
  // Round 0 runs like the rest but is not counted, so 12 rounds of three letters leave 36 times.
  for (let round = 0; round <= ROUNDS; round++) {
    for (const text of ['m', 'mo', 'mod']) {
      const took = await timed(() => type(text));
      if (round) times.push(took);
    }
    // Emptied and painted outside the timing, so that the next round starts from the whole list
    // again.
    type('');
    await painted();
  }
  return times;
}

/** The same rows as plain HTML, drawn anew with each letter. */
function plainGrid() {
  const container = document.createElement('div');
  const input = document.createElement('input');
  const table = document.createElement('table');
  input.addEventListener('input', () => {
    // Only the name is lowercased, which is enough for the lowercase letters typed here. All three
    // texts match every `Model …`, so each letter draws all 500 rows.
    const rows = models.filter(({ name }) => name.toLowerCase().includes(input.value));
    table.innerHTML = rows
      .map(({ name }) => `<tr><td>${name}</td><td><input type="checkbox"></td></tr>`)
      .join('');
  });
  container.append(input, table);
  document.body.append(container);
  return container;
}

/** Searching what bots may use, with all that is found unfolded. */
export default async function searchModels(): Promise<Figure[]> {
  const { container, unmount } = mount(
    <div style={{ height: 800, width: 640, overflow: 'auto' }}>
      <ModelSettings
        models={models}
        connections={connections}
        hidden={[]}
        onHiddenChange={() => {}}
      />
    </div>,
  );
  const ours = await timeLetters(container);
  unmount();
  const plain = plainGrid();
  const bare = await timeLetters(plain);
  plain.remove();
  return [
    {
      name: 'a letter typed over 500 models, painted',
      ours: median(ours),
      bare: median(bare),
      unit: 'ms',
    },
    {
      name: 'the slowest of those letters',
      ours: Math.max(...ours),
      bare: Math.max(...bare),
      unit: 'ms',
    },
  ];
}
