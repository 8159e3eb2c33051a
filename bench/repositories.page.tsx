/*
 * Types three words into the repository picker and into a plain list of the same 5,000 names, and
 * reports the median time of a letter for both. Each mount hands back a container and a way to
 * remove it, so `typeIn` can treat the two alike. Every round mounts both anew.
 */
import { type Figure, median } from '#bench/figure.ts';
import { mount } from '#bench/mount.ts';
import { focusField, typeWords } from '#bench/typing.ts';
import { RepositoryPicker } from '#storybook/src/components/app/github/repository-picker.tsx';
import type {
  ProjectGithub,
  ProjectGithubState,
} from '#storybook/src/lib/github/project-github.ts';

const COUNT = 5_000;
const ROUNDS = 5;
/**
 * In the plain list `rota` ends with 1,000 names, `zz` with none, and `tool 7` loses its last
 * match at the space.
 */
const WORDS = ['tool 7', 'rota', 'zz'];
const KINDS = ['tools', 'rota', 'greenhouse', 'keys', 'booking'];

/**
 * Index 31 becomes `harbour/rota-31` with the id 32, not private, on page 2, as pages hold 30.
 */
const state: ProjectGithubState = {
  phase: 'ready',
  error: '',
  organization: 'harbour',
  generation: '1',
  repositories: Array.from({ length: COUNT }, (_, index) => ({
    id: index + 1,
    fullName: `harbour/${KINDS[index % KINDS.length]}-${index}`,
    private: index % 3 === 0,
    page: Math.floor(index / 30) + 1,
  })),
};

/**
 * A store that stands still: the snapshot is the same object each time and no subscriber is ever
 * called, so it never asks for a redraw itself.
 */
const github: ProjectGithub = {
  getSnapshot: () => state,
  subscribe: () => () => {},
  refresh: async () => {},
  connect: async () => '',
};

/** The same names, all of them drawn, and those hidden that don't match. */
function mountPlain() {
  const container = document.createElement('div');
  const names = state.repositories.map(({ fullName }) => `<li>${fullName}</li>`).join('');
  container.innerHTML = `<input><ul style="height: 15rem; overflow: auto">${names}</ul>`;
  document.body.append(container);
  // Looked up once, so that a letter only changes which rows are hidden and builds none.
  const rows = [...container.querySelectorAll('li')];
  container.querySelector('input')?.addEventListener('input', ({ target }) => {
    const words = (target as HTMLInputElement).value;
    for (const row of rows) row.hidden = !row.textContent?.includes(words);
  });
  return { container, unmount: () => container.remove() };
}

async function typeIn({ container, unmount }: { container: Element; unmount: () => void }) {
  const field = focusField(container);
  const times = await typeWords(field, WORDS);
  unmount();
  return times;
}

export default async function measureRepositories(): Promise<Figure[]> {
  const ours: number[] = [];
  const plain: number[] = [];
  // The two take turns, so that a slower spell of the machine is likely to touch both.
  for (let round = 0; round < ROUNDS; round++) {
    ours.push(...(await typeIn(mount(<RepositoryPicker github={github} onSelect={() => {}} />))));
    plain.push(...(await typeIn(mountPlain())));
  }
  return [
    {
      name: `a letter over ${COUNT.toLocaleString('en')} repositories`,
      ours: median(ours),
      bare: median(plain),
      unit: 'ms',
    },
  ];
}
