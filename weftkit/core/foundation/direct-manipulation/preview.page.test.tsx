/*
 * Builds a small primitive around `createPreview` and checks it in the page by sliding, pressing,
 * focusing and holding keys. The slot handlers pass events to the api, the previewed option comes
 * back as `data-previewed` on the root, and choices are collected in `chosen`. The attribute is
 * polled where a preview changes, since it need not be written at once.
 */
import { expect, test } from 'vitest';
import { createParts } from '#weftkit/bindings/create-parts.tsx';
import { createPreview } from '#weftkit/core/foundation/direct-manipulation/preview.ts';
import { typed } from '#weftkit/core/foundation/kernel/kinds.ts';
import { definePrimitive } from '#weftkit/core/foundation/kernel/primitive.ts';
import { hold, holdKey, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { hearAnnouncements } from '#weftkit/testing/questions.ts';

/** A row of reactions, the last of which is closed. */
const strip = definePrimitive({
  name: 'strip',
  options: {
    value: 'string',
    onChoose: typed<(emoji: string) => void>('callback'),
  },
  state: () => ({ previewed: null as string | null }),
  api(context) {
    return createPreview(context, {
      key: 'previewed',
      slot: 'item',
      label: (emoji) => `React with ${emoji}`,
      disabled: (emoji) => emoji === 'closed',
      value: () => context.options().value,
      choose(emoji) {
        context.options().onChoose?.(emoji);
        return true;
      },
    });
  },
  slots: (slot) => ({
    root: slot({ attrs: ({ previewed }) => ({ 'data-previewed': previewed ?? undefined }) }),
    item: slot({
      props: { id: 'id' },
      attrs: () => ({ type: 'button' }),
      // The end of a slide and the slot's press both lead to `choose`, so the click after a
      // release has to be swallowed or one press would choose twice.
      press: ({ api, key }, event) => api.choose(key, { event }),
      on: {
        // Only the reason "list-navigation" makes `show` announce the option; previews by pointer
        // stay silent.
        focus: (event, { api, key }) => api.show(key, { reason: 'list-navigation', event }),
        keydown: (event, { api, key }) => api.keydown(event, key),
        pointerdown: (event, { api, key, el }) =>
          api.pointerdown(event, key, el.parentElement ?? el),
      },
    }),
  }),
});
const Strip = createParts(strip, { root: 'div', item: 'button' });

/**
 * `value` stays as it was given, whatever is chosen, so the same option can be chosen again.
 */
function show(value?: string) {
  const chosen: string[] = [];
  const { container } = mount(
    <Strip.Root value={value} onChoose={(emoji) => chosen.push(emoji)} style={{ width: 300 }}>
      {['wave', 'heart', 'closed'].map((id) => (
        <Strip.Item key={id} id={id} style={{ width: 100, height: 40, touchAction: 'none' }} />
      ))}
    </Strip.Root>,
  );
  const root = find(container, 'div');
  return { root, chosen, previewed: () => root.dataset.previewed };
}

test('a press that slides previews what it is on, and chooses where it ends', async () => {
  const { chosen, previewed } = show();
  const held = await hold({ x: 50, y: 20 });
  await expect.poll(previewed).toBe('wave');
  // The options are 100 pixels wide, so x goes from 50 to 150, on "heart", and then to 250, on
  // "closed", which is disabled and therefore previews nothing.
  await held.moveBy(100, 0);
  await expect.poll(previewed).toBe('heart');
  await held.moveBy(100, 0);
  await expect.poll(previewed).toBeUndefined();
  await held.moveBy(-100, 0);
  await held.release();
  expect([chosen, previewed()]).toEqual([['heart'], undefined]);

  const away = await hold({ x: 50, y: 20 });
  // 200 pixels down is below the 40 pixel row, so the release finds no option and only clears the
  // preview.
  await away.moveBy(0, 200);
  await away.release();
  expect([chosen, previewed()]).toEqual([['heart'], undefined]);
});

test('a press chooses once, and never what is closed', async () => {
  const { root, chosen } = show();
  await press(find(root, '#wave'));
  await press(find(root, '#closed'));
  // A click from script has no pointerdown before it, so no slide chooses here, only the slot's
  // press.
  find(root, '#heart').click();
  expect(chosen).toEqual(['wave', 'heart']);
});

test('the focus previews, and a held key chooses once', async () => {
  const said = hearAnnouncements();
  const { root, chosen, previewed } = show('wave');
  window.focus();
  find(root, '#wave').focus();
  // "wave" is the chosen value, so its focus neither previews nor announces it, and the one
  // message below is about "heart".
  expect(previewed()).toBeUndefined();
  find(root, '#heart').focus();
  await expect.poll(previewed).toBe('heart');
  await expect.poll(() => said).toEqual(['Previewing React with heart. Enter to keep it.']);
  await pressKeys('Escape');
  await expect.poll(previewed).toBeUndefined();
  // Escape has cleared the preview, so each key falls back on the focused option. Repeated
  // keydowns are taken but don't choose, which leaves one "heart" for each key.
  for (const key of ['Enter', 'Space']) await (await holdKey(key, 3))();
  expect(chosen).toEqual(['heart', 'heart']);
});
