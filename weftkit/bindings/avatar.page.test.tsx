import { afterEach, expect, test, vi } from 'vitest';
import { Avatar, AvatarFallback, AvatarImage } from '#weftkit/bindings/avatar.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * A picture without a network. The colour has to be a name: the `#` of a hex value would begin the
 * URL's fragment.
 */
const pixel = (color: string) =>
  `data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1" fill="${color}"/>`;
const BROKEN = 'data:image/png;base64,AAAA';

afterEach(() => {
  vi.useRealTimers();
});

/** Whether the picture shows, and what stands in for it. */
const seen = (container: Element) => {
  // Without an `img` the first answer is null, which tells a removed picture from a hidden one,
  // false.
  const image = container.querySelector('img');
  return [image && getComputedStyle(image).opacity === '1', container.textContent];
};

test('initials stand in until the picture is there, and when it never comes', async () => {
  const statuses: string[] = [];
  const page = (src?: string, shows = true) => (
    <Avatar onLoadingStatusChange={(status, { reason }) => statuses.push(`${status} ${reason}`)}>
      {shows && <AvatarImage src={src} alt="Ada" />}
      <AvatarFallback>AL</AvatarFallback>
    </Avatar>
  );
  const { container, update } = mount(page());
  expect(seen(container)).toEqual([false, 'AL']);
  update(page(pixel('red')));
  await expect.poll(() => seen(container)).toEqual([true, '']);
  update(page(BROKEN));
  await expect.poll(() => seen(container)).toEqual([false, 'AL']);
  update(page(pixel('blue')));
  await expect.poll(() => seen(container)).toEqual([true, '']);
  update(page(undefined, false));
  await expect.poll(() => seen(container)).toEqual([null, 'AL']);
  // The missing source gives the first error. The broken picture goes from loaded straight to
  // error, with no loading between, and removing the picture ends in idle.
  expect(statuses).toEqual([
    'error image-error',
    'loading src-change',
    'loaded image-load',
    'error image-error',
    'loading src-change',
    'loaded image-load',
    'idle src-change',
  ]);
});

test.each([
  {
    name: 'the avatar',
    page: (
      <Avatar fallbackDelay={600}>
        <AvatarFallback>AL</AvatarFallback>
      </Avatar>
    ),
  },
  {
    name: 'the stand-in',
    page: (
      <Avatar>
        <AvatarFallback delay={600}>AL</AvatarFallback>
      </Avatar>
    ),
  },
])('a stand-in waits as long as $name says', async ({ page }) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { container } = mount(page);
  await vi.advanceTimersByTimeAsync(599);
  // One millisecond short of the 600, so nothing may stand there yet.
  expect(container.textContent).toBe('');
  await vi.advanceTimersByTimeAsync(1);
  await expect.poll(() => container.textContent).toBe('AL');
});
