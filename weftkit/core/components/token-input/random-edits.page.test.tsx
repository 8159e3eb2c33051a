/*
 * Drives a mounted token input with random edits from a seeded generator and checks after each one
 * that several views of the value agree. The controller's value is the measure: the child nodes of
 * the field, the value last told to onValueChange, and the value written as text and read back
 * must all match it. Edits come by commands, dispatched events, controller calls and, now and
 * then, real keys. At the end, everything that can be undone is undone and redone, which must lead
 * to the same value.
 */
import { expect, test } from 'vitest';
import {
  createTokenInputController,
  TokenInput,
  TokenInputEditor,
} from '#weftkit/bindings/token-input.tsx';
import {
  fromText,
  isToken,
  type Segments,
  toText,
} from '#weftkit/core/components/token-input/token-input-model.ts';
import { pressKeys, typeThroughInputMethod } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';

const EDITS = 1000;
/** Real keys and input methods take their time, so only some of the edits come by them. */
const BY_KEYBOARD = 0.02;

/**
 * The blank stands twice, so it is picked twice as often. The thumb takes four UTF-16 units, so a
 * random caret can also land inside it.
 */
const LETTERS = ['a', 'B', ' ', ' ', 'é', 'ש', '漢', '👍🏽', '\\', '[@', '-'];
const DELETIONS = ['Content', 'Word', 'SoftLine', 'HardLine'].flatMap((unit) => [
  `delete${unit}Backward`,
  `delete${unit}Forward`,
]);

/** The same numbers for the same seed, so that a failure can be met again. */
function createDice(seed: number) {
  // The seed must not be zero, as a product with zero would stay zero for good.
  let state = seed;
  const roll = () => {
    // Math.imul may give a negative number. The shift makes it unsigned, and the remainder keeps
    // it below the divisor, so that a roll stays under 1. Seed 20 gives 965420, a first roll of
    // about 0.00045.
    state = (Math.imul(state, 48271) >>> 0) % 0x7fffffff;
    return state / 0x7fffffff;
  };
  const below = (limit: number) => Math.floor(roll() * limit);
  const pick = <Item,>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  return { roll, below, pick };
}

/**
 * Only the type and label of a token are compared, not its id or value.
 */
const plain = (value: Segments) =>
  value.map((segment) => (isToken(segment) ? `<${segment.type} ${segment.label}>` : segment));

test.each([20, 21, 22, 23, 24])(
  `what shows, what is told and what is stored stay one through ${EDITS} edits (seed %i)`,
  async (seed) => {
    const { roll, below, pick } = createDice(seed);
    const controller = createTokenInputController();
    let told: Segments = [];
    const { container } = mount(
      <TokenInput controller={controller} onValueChange={(value) => (told = value)}>
        <TokenInputEditor />
      </TokenInput>,
    );
    const field = find(container, '[role=textbox]');
    controller.focus();
    const length = () =>
      (controller.getValue() ?? []).reduce((sum, s) => sum + (isToken(s) ? 1 : s.length), 0);
    const token = () => ({
      type: pick(['person', 'tag']),
      value: `${below(9)}`,
      label: `@${below(9)}]`,
    });

    const select = () => {
      const nodes = Array.from(field.childNodes);
      const place = (): [Node, number] => {
        const node = pick(nodes);
        return node instanceof Text
          ? [node, below(node.length + 1)]
          : [field, below(nodes.length + 1)];
      };
      if (!nodes.length) return;
      const from = place();
      // Seven times in ten both ends are the same place, a caret. Otherwise they are picked
      // independently, so the selection may also run backwards.
      document.getSelection()?.setBaseAndExtent(...from, ...(roll() < 0.7 ? from : place()));
    };
    // The browser does nothing by itself for a dispatched event, and it names no target ranges, so
    // the component must find what to delete alone.
    const input = (inputType: string, data: string | null = null) =>
      field.dispatchEvent(
        new InputEvent('beforeinput', { inputType, data, bubbles: true, cancelable: true }),
      );
    const transfer = (type: 'paste' | 'cut' | 'copy', clipboardData: DataTransfer) =>
      field.dispatchEvent(
        new ClipboardEvent(type, { clipboardData, bubbles: true, cancelable: true }),
      );
    // Shared by all transfers, so that a paste gets what an earlier copy or cut put there.
    const carried = new DataTransfer();

    const placeToken = () => {
      const end = length();
      controller.insert(token(), roll() < 0.5 ? {} : { at: { start: below(end), end } });
    };
    /** The higher the number, the oftener the edit. */
    const edits = (
      [
        [7, () => document.execCommand('insertText', false, pick(LETTERS))],
        [3, select],
        [3, () => input(pick(DELETIONS))],
        [1, () => input('insertLineBreak')],
        [1, placeToken],
        [1, () => transfer(pick(['copy', 'cut']), carried)],
        [1, () => transfer('paste', carried)],
        [2, () => controller.undo()],
        [1, () => controller.redo()],
        [0.5, () => controller.setValue([pick(LETTERS), token(), pick(LETTERS)])],
      ] satisfies [number, () => unknown][]
    ).flatMap(([share, edit]) => Array<() => unknown>(share * 2).fill(edit));
    const byKeyboard = [
      () => pressKeys(pick(['Backspace', 'Delete', 'Shift+Enter', 'x', 'ArrowLeft', 'ArrowRight'])),
      () => typeThroughInputMethod(['に', 'にほ'], pick(['日本', ''])),
    ];

    for (let count = 0; count < EDITS; count++) {
      // Each edit stands in the list twice its share: 14 of 41 entries type a letter, and one sets
      // the value.
      await pick(roll() < BY_KEYBOARD ? byKeyboard : edits)();
      if (length() > 400) controller.clear();
      const value = controller.getValue() ?? [];
      const shown = Array.from(field.childNodes, (node) => {
        if (node instanceof Text) return node.data.replaceAll('\u200B', '');
        if (node instanceof HTMLBRElement) return '';
        const { tokenType } = (node as HTMLElement).dataset;
        return `<${tokenType} ${node.firstChild?.textContent}>`;
      }).filter((text) => text);
      // Compared piece by piece, so a text split over two nodes fails even where the letters are
      // right.
      expect(shown, `after edit ${count}`).toEqual(plain(value));
      expect(plain(told), `after edit ${count}`).toEqual(plain(value));
      expect(plain(fromText(toText(value))), `after edit ${count}`).toEqual(plain(value));
    }

    const end = plain(controller.getValue() ?? []);
    let steps = 0;
    while (controller.undo()) steps++;
    // Redoes just as many steps as were undone. Where the last edits were undos, more redoing
    // could lead beyond the value to compare with.
    for (let step = 0; step < steps; step++) controller.redo();
    expect(steps).toBeGreaterThan(10);
    expect(plain(controller.getValue() ?? [])).toEqual(end);
  },
);
