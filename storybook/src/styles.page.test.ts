/*
 * Checks the stylesheet in a real browser, since the answers lie in computed styles, loaded fonts,
 * layout and pixels. Tests place a little HTML and read what the browser makes of it. For
 * contrast, theme variables are painted on a canvas, and the pixel is turned into luminance and
 * then into a ratio. Colour scheme and emulated media hold for the whole page, so they are put
 * back after the tests that set them.
 */
import { renderToStaticMarkup } from 'react-dom/server';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { cdp } from 'vitest/browser';
import '#storybook/src/styles.css';
import { highlight } from '#storybook/src/lib/highlight.tsx';
import { changeThemeAtOnce } from '#storybook/src/lib/look/change-theme-at-once.ts';
import { restCaret } from '#storybook/src/lib/look/rest-caret.ts';
import { placeHtml } from '#weftkit/testing/place.ts';

const root = document.documentElement;

afterEach(() => {
  root.style.colorScheme = '';
});

/** What the screen shows of colours that lie on each other, the lowest first. */
function painted(colors: readonly string[]): number[] {
  // One pixel is enough: the canvas blends each translucent colour with what was painted before
  // it.
  const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  // No colour counts as black further on, which makes a contrast of 1 and fails every pair.
  if (!canvas) return [];
  for (const name of colors) {
    // The browser resolves what depends on the theme.
    const [element] = placeHtml(`<i style="color: var(${name})"></i>`).children;
    if (element) canvas.fillStyle = getComputedStyle(element).color;
    canvas.fillRect(0, 0, 1, 1);
  }
  return [...canvas.getImageData(0, 0, 1, 1).data].slice(0, 3);
}

/**
 * Relative luminance as WCAG defines it: 0 for black, 1 for white.
 */
function luminance(color: number[]) {
  const [red = 0, green = 0, blue = 0] = color.map((value) => {
    const part = value / 255;
    // Undoes the sRGB curve, which is straight near black and a power above that; the weights
    // below hold for linear light only.
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

function contrast(color: string, ground: string) {
  // A ground may be translucent itself, so it is painted on the page's background first.
  const below = ['--background', ground];
  const both = [luminance(painted([...below, color])), luminance(painted(below))];
  // The lighter goes above the darker, whichever is the text: white and black give 1.05 / 0.05 =
  // 21, equal colours 1.
  return (Math.max(...both) + 0.05) / (Math.min(...both) + 0.05);
}

const GROUNDS = ['--sidebar', '--background', '--card', '--popover'];

/**
 * WCAG asks for 4.5 for normal text and 3 for the parts of controls; the values below 3 are not
 * from there.
 */
const PAIRS = [
  ...GROUNDS.flatMap((ground) => [
    ...[
      '--foreground',
      '--muted-foreground',
      '--primary',
      '--destructive',
      '--success',
      '--warning',
    ].map((color) => ({ color, ground, least: 4.5 })),
    ...['--ring', '--online', '--idle'].map((color) => ({ color, ground, least: 3 })),
  ]),
  // No field with an edge stands beside the paper.
  ...['--background', '--card', '--popover'].map((ground) => ({
    color: '--input',
    ground,
    least: 3,
  })),
  { color: '--muted-foreground', ground: '--muted', least: 4.5 },
  { color: '--muted-foreground', ground: '--muted-afloat', least: 4.5 },
  // Quiet, but not gone.
  { color: '--muted-on-paper', ground: '--background', least: 1.08 },
  { color: '--muted-afloat', ground: '--popover', least: 1.08 },
  { color: '--foreground', ground: '--about-you', least: 4.5 },
  { color: '--mention-foreground', ground: '--mention', least: 4.5 },
  { color: '--primary-foreground', ground: '--primary', least: 4.5 },
  { color: '--primary-foreground', ground: '--primary-hover', least: 4.5 },
  { color: '--primary-foreground', ground: '--primary-pressed', least: 4.5 },
  { color: '--destructive-foreground', ground: '--destructive', least: 4.5 },
  { color: '--destructive-foreground', ground: '--destructive-pressed', least: 4.5 },
  { color: '--secondary-foreground', ground: '--secondary-pressed', least: 4.5 },
  { color: '--knob', ground: '--input', least: 1.5 },
];

test.each(['light', 'dark'])('in %s, everything stands out from its ground', (theme) => {
  root.style.colorScheme = theme;
  // Gathers the weak pairs instead of stopping at the first, so that one run names them all with
  // their ratios.
  const weak = PAIRS.flatMap(({ color, ground, least }) => {
    const found = contrast(color, ground);
    return found < least ? [`${color} on ${ground}: ${found.toFixed(2)}`] : [];
  });
  expect(weak).toEqual([]);
});

test('emoji are in colour everywhere, and load no more of their font than they need', async () => {
  const fonts = [...document.fonts].filter(({ family }) => family.includes('Noto Color Emoji Web'));
  const loaded = () =>
    fonts.filter(({ status }) => status !== 'unloaded').map(({ unicodeRange }) => unicodeRange);
  // Unicode counts digits and # among the emoji characters, as keycaps are built on them. As plain
  // text they may not fetch the font.
  const page = placeHtml('<p>12 tools, #1: يوسف 木村 Δάφνη ↑ →</p>');
  await document.fonts.ready;
  // Reading the box forces a layout, in which the browser finds out what fonts the text needs. The
  // second wait is for loads that this set going.
  page.getBoundingClientRect();
  await document.fonts.ready;
  expect(loaded()).toEqual([]);

  page.textContent = '👍';
  await expect.poll(() => fonts.some(({ status }) => status === 'loaded')).toBe(true);
  expect(loaded()).toHaveLength(1);
});

const selectorsIn = (rules: Iterable<CSSRule>): string[] =>
  [...rules].flatMap((rule) => [
    ...(rule instanceof CSSStyleRule ? [rule.selectorText] : []),
    ...('cssRules' in rule ? selectorsIn(rule.cssRules as CSSRuleList) : []),
  ]);

// One such rule is enough: the browser then styles every list anew, as a whole, when a row joins it.
test('no rule goes by having just anything before it', () => {
  const selectors = selectorsIn([...document.styleSheets].flatMap((sheet) => [...sheet.cssRules]));
  // With no rules found, the check below would pass without having looked at anything.
  expect(selectors.length).toBeGreaterThan(1_000);
  // Finds a bare * at the start, or after a space, combinator, bracket or comma, that is followed
  // by + or ~, as in "* + li".
  expect(selectors.filter((selector) => /(^|[\s>+~(,])\*\s*[+~]/.test(selector))).toEqual([]);
});

test('words that a search found can be read where the system gives the colours', async () => {
  const force = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  await force('active');
  // The empty value ends the emulation, also when the expectation fails.
  onTestFinished(async () => void (await force('')));
  // Browsers write an opaque computed colour as "rgb(" and a translucent one as "rgba(", which the
  // pattern tells apart.
  const [mark] = placeHtml(renderToStaticMarkup(highlight('A shelf', ['shelf']))).children;
  // Translucent, it would leave the system's black words on a dark ground.
  expect(getComputedStyle(mark as Element).backgroundColor).toMatch(/^rgb\(/);
});

test('what fades otherwise changes its theme with everything else', async () => {
  const setTheme = (value: string) =>
    cdp().send('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-color-scheme', value }],
    });
  await setTheme('light');
  onTestFinished(async () => void (await setTheme('')));
  onTestFinished(changeThemeAtOnce());
  // At 1000 seconds, a transition that did run would keep the first paragraph near its old colour
  // until the poll gives up.
  const [fading, plain] = placeHtml(
    '<p style="color: var(--foreground); transition: color 1000s">a</p><p>b</p>',
  ).children;
  const colorOf = (element = root) => getComputedStyle(element).color;
  const before = colorOf(plain as HTMLElement);

  await setTheme('dark');
  // Waits until the plain one has turned; before that, the two could match in the old colour.
  await expect.poll(() => colorOf(plain as HTMLElement)).not.toBe(before);
  await expect.poll(() => colorOf(fading as HTMLElement)).toBe(colorOf(plain as HTMLElement));
});

test('the caret stands still in a page that nobody touches, until somebody does', async () => {
  const [field] = placeHtml('<textarea></textarea>').children;
  const blinks = () => getComputedStyle(field as Element).getPropertyValue('caret-animation');
  const release = restCaret(100);
  // Runs a second time after the call at the end of the test, so releasing twice must do no harm.
  onTestFinished(release);
  await expect.poll(blinks).toBe('manual');
  dispatchEvent(new KeyboardEvent('keydown', { key: 'a' }));
  // Read without polling: the listener has to act during the event itself.
  expect(blinks()).toBe('auto');
  await expect.poll(blinks).toBe('manual');
  release();
  expect(blinks()).toBe('auto');
});

test('a short text that runs the other way begins where others do, and a long one is cut', () => {
  const [box] = placeHtml(`<div style="width: 300px">
    <h2 dir="auto">حديقة</h2>
    <p dir="auto">Garden</p>
    <p dir="auto" class="truncate">${'garden '.repeat(90)}</p>
  </div>`).children;
  const edges = [...(box?.children ?? [])].map((text) => text.getBoundingClientRect());
  const left = box?.getBoundingClientRect().left;

  expect(edges.map((edge) => edge.left)).toEqual([left, left, left]);
  // The heading hugs its words. If it filled the 300 pixels, its left edge would match while its
  // words began at the right.
  expect(edges[0]?.width).toBeLessThan(150);
  expect(edges[2]?.width).toBe(300);
});
