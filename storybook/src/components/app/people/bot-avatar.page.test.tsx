/*
 * Checks two things about a bot's face: that it follows the store of chosen faces without needless
 * drawing, and that its turning can be paused by a page that nobody touches. The first goes
 * through the real store, written to both during a render and from outside; the second reads the
 * state of the running CSS animation.
 */
import { Profiler } from 'react';
import { expect, test } from 'vitest';
import '#storybook/src/styles.css';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { faceShapes } from '#storybook/src/lib/bot-face.ts';
import { botFaces } from '#storybook/src/lib/look/bot-faces.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/** As screens do: they write while they draw. */
function Screen({ face }: { face?: string }) {
  // Screen stands after the avatar in the tree, so this write comes when the avatar has already
  // drawn the old face. Only the store's notice can bring the new one.
  if (face) botFaces.set('b1', face);
  return null;
}

test('a newly chosen face shows at once, and the same again draws nothing', async () => {
  let drawings = 0;
  const page = (face?: string) => (
    <>
      <Profiler id="avatar" onRender={() => drawings++}>
        <BotAvatar seed="b1" />
      </Profiler>
      <Screen face={face} />
    </>
  );
  const { container, update } = mount(page());
  const parts = () => container.querySelectorAll('svg > *').length;
  expect(parts()).toBe(faceShapes('b1').length);

  update(page('bloom'));
  await expect.poll(parts).toBe(faceShapes('bloom').length);

  const before = drawings;
  botFaces.set('b1', 'bloom');
  // Gives a redraw that was queued by the write a turn to happen before the count is compared.
  await Promise.resolve();
  expect(drawings).toBe(before);
});

test.each([
  { does: 'nothing', mood: 'idle', stops: true },
  { does: 'its work', mood: 'replying', stops: false },
] as const)(
  'in a page that nobody touches, the face of a bot that does $does stops: $stops',
  (bot) => {
    const { container } = mount(<BotAvatar seed="b1" mood={bot.mood} live />);
    const turns = () => container.querySelector('svg')?.getAnimations()[0]?.playState;
    expect(turns()).toBe('running');
    container.setAttribute('data-untouched', '');
    expect(turns()).toBe(bot.stops ? 'paused' : 'running');
  },
);
