/*
 * Checks when a hover card opens, whose content it shows and when it closes, for the pointer and
 * for the keyboard. Each test holds the time, so `wait` passes an exact number of milliseconds and
 * the delays can be tested at their edges: 600 to open, 300 to close. Triggers and card are joined
 * by a controller alone, not by nesting.
 */
import { expect, test } from 'vitest';
import { HoverCard, HoverCardContent, HoverCardTrigger } from '#weftkit/bindings/hover-card.tsx';
import { createHoverCardController } from '#weftkit/core/components/hover-card/hover-card.ts';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';
import { holdTime } from '#weftkit/testing/time.ts';

/**
 * A point away from triggers and card. Hovering it stands for leaving them.
 */
const ELSEWHERE = { x: 900, y: 600 };

/**
 * `:popover-open` leaves out a card that is in the document but closed.
 */
const shown = () =>
  [...document.querySelectorAll('[data-slot=hover-card-content]:popover-open')].map(
    ({ textContent }) => textContent,
  );

/** Mentions all over a text share one card, which stands somewhere else. */
function mountMentions() {
  // Each trigger hands its name over as the payload, and the content reads the one of the trigger
  // that opened it. Hovering `Ada` thus gives `About Ada Write`, the last word being the link.
  const controller = createHoverCardController();
  const mention = (name: string) => (
    <HoverCardTrigger controller={controller} payload={name} id={name} href="#person">
      {name}
    </HoverCardTrigger>
  );
  const { container } = mount(
    <>
      <p style={{ margin: 100 }}>
        {mention('Ada')} met {mention('Grace')}
      </p>
      <HoverCard controller={controller}>
        <HoverCardContent style={{ width: 200 }}>
          {({ payload }) => (
            <>
              About {payload as string} <a href="#write">Write</a>
            </>
          )}
        </HoverCardContent>
      </HoverCard>
    </>,
  );
  return { controller, mention: (name: string) => find(container, `#${name}`) };
}

test('one card follows the pointer from trigger to trigger, and waits for it on its way', async () => {
  const { wait, soon } = holdTime();
  const { controller, mention } = mountMentions();
  await hover(mention('Ada'));
  // One millisecond short of the delay. Leaving now has to cancel the opening, so the full 600
  // that follow must not open anything.
  wait(599);
  await hover(ELSEWHERE);
  wait(600);
  expect(controller.isOpen()).toBe(false);

  await hover(mention('Ada'));
  wait(600);
  await soon(shown).toEqual(['About Ada Write']);
  // While a card is open, the next trigger takes it over with no delay to wait for.
  await hover(mention('Grace'));
  await soon(shown).toEqual(['About Grace Write']);

  const card = find(document.body, '[data-slot=hover-card-content]').getBoundingClientRect();
  const x = card.left + card.width / 2;
  // The pointer passes a point just above the card and then enters it. The 1000 ms after that are
  // well over the closing delay, so the card stays only because the pointer is on it.
  await hover({ x, y: card.top - 1 });
  await hover({ x, y: card.top + 5 });
  wait(1000);
  expect(shown()).toHaveLength(1);
  await hover(ELSEWHERE);
  // 299 ms after leaving the card is still there, and one more closes it.
  wait(299);
  expect(shown()).toHaveLength(1);
  wait(1);
  await soon(shown).toEqual([]);
});

test('a card goes with the trigger that was taken away under the pointer', async () => {
  const { wait, soon } = holdTime();
  const controller = createHoverCardController();
  const text = (mentions: boolean) => (
    <>
      {mentions && <HoverCardTrigger controller={controller}>Ada</HoverCardTrigger>}
      <HoverCard controller={controller}>
        <HoverCardContent>About Ada</HoverCardContent>
      </HoverCard>
    </>
  );
  const { container, update } = mount(text(true));
  await hover(find(container, 'a'));
  wait(600);
  await soon(shown).toEqual(['About Ada']);
  // The element is removed while the pointer rests on it, so the card can't rely on the trigger
  // being left. It closes 300 ms after the pointer moves on.
  update(text(false));
  await hover(ELSEWHERE);
  wait(300);
  await soon(shown).toEqual([]);
});

test('the keyboard opens a card after a while, goes through it, and closes it', async () => {
  const { wait, soon } = holdTime();
  const { controller, mention } = mountMentions();
  // A press leaves the focus at `Ada` for the Tab below to start from, but focus that came by
  // pointer must not open the card.
  await press(mention('Ada'));
  await hover(ELSEWHERE);
  wait(600);
  expect(controller.isOpen()).toBe(false);
  await pressKeys('Tab');
  wait(600);
  await soon(shown).toEqual(['About Grace Write']);
  expect(focused()).toBe(mention('Grace'));
  await pressKeys('Tab');
  expect(focused()?.textContent).toBe('Write');
  await pressKeys('Escape');
  // Escape closes the card at once and returns the focus from the link inside it to the trigger.
  expect([shown(), focused()]).toEqual([[], mention('Grace')]);
});
