/*
 * Checks in a page that hidden copies and drawn rows together offer each text of a list once.
 * `createList` plays the host with ten rows in view: each draw gives borrowed texts back, builds
 * the rows anew, lends the texts out again and then syncs. A search is imitated by a jump to a
 * copy's id, which fires the same event as the browser's own search. Most checks then compare the
 * text that a search could reach, read in document order, with the texts of the rows.
 */
import { expect, onTestFinished, test } from 'vitest';
import {
  attachFindable,
  type FindableHost,
} from '#weftkit/core/foundation/lists/findable/findable.ts';
import { find, placeHtml } from '#weftkit/testing/place.ts';

const SIZE = 40;
const IN_VIEW = 10;

/** A list of the barest kind: it draws the rows in view, and those that it's told to keep. */
function createList({ count = 250, borrows = true, keep = [] as number[] } = {}) {
  const place = placeHtml(`
    <div style="height: ${SIZE * IN_VIEW}px; overflow: auto; position: relative">
      <div style="position: relative; height: ${count * SIZE}px"></div>
    </div>`);
  const scroller = find(place, 'div');
  const sizer = find(scroller, 'div');
  const texts = Array.from({ length: count }, (_, row) => [`row ${row}`, `by ${row % 7};`]);
  const elements = new Map<number, HTMLElement>();
  const slots = new Map<number, { element: HTMLElement }[]>();
  let range: [first: number, last: number] = [-1, -1];

  const host: FindableHost = {
    scroller,
    horizontal: false,
    count: () => texts.length,
    key: String,
    pieces: (row) => texts[row] ?? [],
    range: () => range,
    items: () => [...elements.keys()].map((index) => ({ index })),
    elements,
    slots,
    place: (row) => ({ start: row * SIZE - scroller.scrollTop, size: SIZE }),
    reveal(row) {
      // Row 12 gives a `scrollTop` of 280 and so begins 200px into the view of 400px. Drawing
      // doesn't wait for the scroll event, which comes later.
      scroller.scrollTop = (row - IN_VIEW / 2) * SIZE;
      draw();
    },
  };

  function draw() {
    for (const [row, places] of slots) {
      // Texts go back to their copies before the spans are thrown away. One left in a lost span
      // would still have a parent, and `collect` takes back only those without.
      for (const [part, { element }] of places.entries()) findable?.restore(row, part, element);
    }
    elements.clear();
    slots.clear();
    sizer.replaceChildren();
    const first = Math.floor(scroller.scrollTop / SIZE);
    const inView = [...texts.keys()].slice(first, first + IN_VIEW);
    range = [first, inView.at(-1) ?? -1];
    // The set drops a kept row that is also in view, and sorting puts the elements in the order in
    // which `findableText` reads them.
    for (const row of new Set([...keep, ...inView].sort((a, b) => a - b))) {
      const element = document.createElement('p');
      Object.assign(element.style, { position: 'absolute', top: `${row * SIZE}px`, margin: 0 });
      sizer.append(element);
      elements.set(row, element);
      if (borrows) {
        const places = (texts[row] ?? []).map(() => ({ element: document.createElement('span') }));
        element.append(...places.map((place) => place.element));
        slots.set(row, places);
        findable?.adopt(row);
      } else {
        element.textContent = texts[row]?.join('') ?? '';
      }
    }
    findable?.sync();
  }

  // Declared ahead of the first draw, because reading a `let` before its declaration throws, even
  // with `?.`. That draw has to come before attaching, which already asks for the range and the
  // slots.
  let findable: ReturnType<typeof attachFindable>;
  draw();
  findable = attachFindable(host, scroller);
  if (!findable) throw new Error('This browser opens nothing that it finds');
  onTestFinished(findable.detach);
  scroller.addEventListener('scroll', draw);

  /** Finds a row's text as the browser's search does: a jump to it opens what hides it. */
  async function search(row: number) {
    const copies = Array.from(scroller.querySelectorAll('[hidden=until-found]'));
    // Groups match the selector too, but only a copy has exactly the pieces of one row with a
    // space between them.
    const copy = copies.find((element) => element.textContent === texts[row]?.join(' '));
    if (!copy) throw new Error(`Row ${row} has no hidden copy`);
    copy.id = 'found';
    location.hash = 'found';
    await expect.poll(() => elements.has(row)).toBe(true);
    // The row is drawn while the event is handled, but the search ends only in an animation frame
    // after that.
    await nextFrame();
    await nextFrame();
    copy.removeAttribute('id');
    // Setting the fragment that is already there does nothing, so the next search needs it gone.
    history.replaceState(null, '', location.pathname + location.search);
  }
  return { scroller, texts, elements, findable, draw, search };
}

const nextFrame = () => new Promise(requestAnimationFrame);

/** All that the browser's search can find, in its order. */
function findableText(list: Element) {
  const walker = document.createTreeWalker(list, NodeFilter.SHOW_TEXT);
  let text = '';
  while (walker.nextNode()) {
    const { parentElement } = walker.currentNode;
    // A bare `hidden` marks the copy of a row drawn apart, which no search reaches. Copies hidden
    // until found do count.
    if (!parentElement?.closest('[hidden=""]')) text += walker.currentNode.textContent;
  }
  // Copies have a space between their pieces and drawn rows have none, so whitespace can't be
  // compared.
  return text.replace(/\s/g, '');
}
const all = (texts: string[][]) => texts.flat().join('').replace(/\s/g, '');

test('wherever the list is scrolled to, each row is found once and in its order', () => {
  const { scroller, texts, draw } = createList();
  // 250 rows make groups of 100, 100 and 50. The first is partly drawn, so its copies lie in the
  // edge, and two whole groups remain.
  expect(scroller.querySelectorAll('[data-findable-layer] > [hidden]')).toHaveLength(2);
  // From 95 the view reaches to row 104 and so across two groups; 240 shows the very last rows.
  for (const row of [0, 1, 3, 95, 99, 100, 240, 101, 230, 40, 0]) {
    scroller.scrollTop = row * SIZE;
    draw();
    expect(findableText(scroller)).toBe(all(texts));
  }
});

test.each([{ borrows: true }, { borrows: false }])(
  'a search scrolls to a row that is not drawn, and opens its text there ($borrows)',
  async ({ borrows }) => {
    const { scroller, texts, elements, findable, draw, search } = createList({ borrows });
    for (const row of [207, 12]) {
      await search(row);
      const found = elements.get(row);
      const box = found?.getBoundingClientRect();
      const view = scroller.getBoundingClientRect();
      expect(box?.top).toBeGreaterThanOrEqual(view.top);
      expect(box?.bottom).toBeLessThanOrEqual(view.bottom);
      // A row that doesn't borrow may hold the opened copy beside its own text, so the two needn't
      // be equal.
      expect(found?.textContent).toContain(`row ${row}`);
      expect(findable.matching()).toBe(-1);
    }
    findable.release();
    expect(findableText(scroller)).toBe(all(texts));
    scroller.scrollTop = 0;
    draw();
    expect(findableText(scroller)).toBe(all(texts));
  },
);

test('a row that is kept far from the others is found once', () => {
  const { scroller, texts, draw } = createList({ keep: [3, 180], borrows: false });
  // The `by` behind the number keeps row 3 from matching row 30 as well.
  const times = (row: number) => findableText(scroller).split(`row${row}by`).length - 1;
  expect([times(3), times(180)]).toEqual([1, 1]);
  scroller.scrollTop = 100 * SIZE;
  draw();
  expect([times(3), times(180)]).toEqual([1, 1]);
  expect(texts).toHaveLength(250);
});

test('the copies follow the texts', () => {
  const { scroller, texts, findable, elements } = createList();
  texts[2] = ['new', 'words', 'here'];
  texts[150] = ['edited', 'by me'];
  findable.refresh();
  // Row 2 was drawn with two spans, so its third piece has no place to go.
  expect(elements.get(2)?.textContent).toBe('newwords');
  texts.push(['the last', 'one']);
  findable.sync();
  texts[2] = ['two', 'words'];
  findable.refresh();
  expect(findableText(scroller)).toBe(all(texts));
});

test('when the list needs no search, only the drawn rows stay', () => {
  const { scroller, texts, findable } = createList();
  findable.detach();
  // Detaching has to bear repeating, since the cleanup in `createList` does it once more.
  findable.detach();
  expect(findableText(scroller)).toBe(all(texts.slice(0, IN_VIEW)));
});
