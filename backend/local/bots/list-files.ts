/** A bot's list, as it lies on its computer: to be read as text, and as a page with a search. */
import { saveFiles } from '#backend/local/computer/files.ts';
import { HOME } from '#backend/local/computer/paths.ts';
import type { Backend } from '#backend/local/shared/backend.ts';
import type { BotRow } from '#backend/local/storage/rows.ts';

/**
 * The tool in list-tool.ts names this folder to the model, so the path it reads from and the path
 * saveList writes to stay one.
 */
export const LIST_FOLDER = `${HOME}/list`;

/**
 * Whoever reads at the bot's home knows the list. The files aren't undone with a reply: they follow
 * the list, which is.
 */
export function saveList(backend: Backend, bot: BotRow, lines: string[]) {
  // Every line ends with a line break, the last too: Heat and Jaws become "Heat\nJaws\n", and an
  // empty list becomes an empty text, which the page shows as an empty list.
  const text = Buffer.from(lines.map((line) => `${line}\n`).join(''));
  saveFiles(
    { backend, bot, placeId: bot.channel_id },
    new Map([
      [`${LIST_FOLDER}/list.txt`, text],
      [`${LIST_FOLDER}/index.html`, Buffer.from(PAGE)],
    ]),
  );
}

/**
 * It's a template string, so backslashes meant for the page's script are doubled: a single one
 * before the n would put a real line break into a quoted string there and stop the script. The
 * page fetches list.txt by a relative path, so both files have to lie in one folder. Names go in
 * as textContent, so markup in them shows as text. When a fetch fails, the lines from before stay.
 */
const PAGE = `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>The list</title>
<style>
  :root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
  body { margin: 0 auto; padding: 16px; max-width: 560px; }
  input { box-sizing: border-box; width: 100%; padding: 8px 12px; border: 1px solid GrayText; border-radius: 8px; font: inherit; }
  ul { margin: 12px 0; padding: 0; list-style: none; }
  li { padding: 8px 0; border-bottom: 1px solid color-mix(in srgb, CanvasText 14%, transparent); overflow-wrap: anywhere; }
  p { color: GrayText; }
</style>
<input type="search" aria-label="Search the list" placeholder="Search the list" autofocus>
<ul></ul>
<p role="status"></p>
<script type="module">
  const field = document.querySelector('input');
  const list = document.querySelector('ul');
  const status = document.querySelector('p');
  let lines = [];

  function show() {
    const words = field.value.toLowerCase().split(/\\s+/).filter(Boolean);
    const found = lines.filter((line) => words.every((word) => line.toLowerCase().includes(word)));
    list.replaceChildren(...found.map((line) => Object.assign(document.createElement('li'), { textContent: line })));
    status.textContent = found.length ? '' : lines.length ? 'Nothing on the list is like that.' : 'The list is empty.';
  }

  // The bot goes on changing it.
  async function load() {
    const answer = await fetch('list.txt', { cache: 'no-store' }).catch(() => undefined);
    if (!answer?.ok) return;
    lines = (await answer.text()).split('\\n').filter(Boolean);
    show();
  }

  field.addEventListener('input', show);
  load();
  setInterval(load, 2000);
</script>
</html>
`;
