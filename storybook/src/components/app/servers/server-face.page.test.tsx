/*
 * Checks in a real browser that the initials show while a picture can't be drawn, and that they
 * leave once one can. Both steps use the same mounted component, so the change from a broken to a
 * working address is covered too.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { ServerFace } from '#storybook/src/components/app/servers/server-face.tsx';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Holds the picture in the address itself, so the test needs no network.
 */
const DOT = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==';

// 'data:,' is an address without an image in it, so loading fails. `complete` turns true after a
// failure as well, which makes the poll wait until the attempt is over.
test("a server's initials stand in for a picture that isn't there", async () => {
  const { container, update } = mount(<ServerFace server={{ initials: 'HL', image: 'data:,' }} />);
  const picture = () => container.querySelector('img') as HTMLImageElement;
  await expect.poll(() => picture().complete).toBe(true);
  await expect.element(page.getByText('HL')).toBeVisible();
  expect(getComputedStyle(picture()).opacity).toBe('0');

  update(<ServerFace server={{ initials: 'HL', image: DOT }} />);
  await expect.element(page.getByText('HL')).not.toBeInTheDocument();
  expect(getComputedStyle(picture()).opacity).toBe('1');
});
