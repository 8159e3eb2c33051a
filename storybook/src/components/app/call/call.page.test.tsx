/*
 * Checks in a real browser what the parts of a call do together: which presses leave the
 * connection details open, how a ringing toast ends, how a held button explains itself, and when a
 * call fits beside its chat. Each test mounts its own tree and finds things by role and accessible
 * name, so a changed label breaks it. The styles are imported because the last test measures the
 * layout.
 */
import { Mic } from 'lucide-react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import '#storybook/src/styles.css';
import { CallSplit } from '#storybook/src/components/app/call/call-split.tsx';
import { ringToast } from '#storybook/src/components/app/call/ring-toast.tsx';
import {
  VoiceBarButton,
  VoiceCardButton,
} from '#storybook/src/components/app/call/voice-button.tsx';
import { VoiceCard } from '#storybook/src/components/app/call/voice-card.tsx';
import { UserBar } from '#storybook/src/components/app/frame/user-bar.tsx';
import { Toaster } from '#storybook/src/components/ui/toaster.tsx';
import { press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Exact, since "Share" or "Mute" would otherwise also match longer names that contain them.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('how the connection is stays open for whoever mutes themselves, and opens no call', async () => {
  const onOpen = vi.fn();
  const onMute = vi.fn();
  mount(
    <div className="grid w-60 gap-4 pt-60">
      <VoiceCard
        state="connected"
        stats={{ quality: 'good', ping: 42, loss: 0 }}
        place="Lounge"
        onLeave={() => {}}
        onOpen={onOpen}
      >
        <VoiceCardButton icon={Mic} label="Share" pressed={false} onClick={onMute} />
      </VoiceCard>
      <UserBar me={{ name: 'Ann' }} status="In voice">
        <VoiceBarButton icon={Mic} label="Mute" off={false} pressed={false} onClick={onMute} />
      </UserBar>
      <button type="button">general</button>
    </div>,
  );
  // The stats above have a ping but no jitter, which is what makes the details say "No reading"
  // instead of "Measuring…".
  const details = page.getByRole('dialog', { name: 'Connection' });
  await press(button('Voice connected. Show connection details'));
  await expect.element(details).toHaveTextContent('42 ms');
  // Nothing is known of the sound of somebody silent.
  await expect.element(details).toHaveTextContent('No reading');

  // Three places that must not close the details: a toggle in the user bar, a button in the card,
  // and the popover's own content. The first two share `onMute`, hence two calls below, and none
  // of the three may count as a press on the card.
  await press(button('Mute'));
  await press(button('Share'));
  await press(details.getByText('Ping'));
  await expect.element(details).toBeVisible();
  expect([onMute.mock.calls.length, onOpen.mock.calls.length]).toEqual([2, 0]);
  await press(button('general'));
  await expect.element(details).not.toBeInTheDocument();
  // The click also bubbles from the place's button to the card, which must ignore it; otherwise
  // `onOpen` would run twice.
  await press(button('Lounge'));
  expect(onOpen).toHaveBeenCalledOnce();
});

test('a ring goes by an answer or a refusal, and not by Escape', async () => {
  const onAnswer = vi.fn();
  const onDecline = vi.fn();
  mount(<Toaster />);
  ringToast({ id: 'ring:ann', from: { name: 'Ann' }, onAnswer, onDecline });
  const decline = button('Decline');
  // Focus is set by hand so that Escape reaches the toast itself. That the button still has focus
  // afterwards shows that the toast wasn't closed or replaced.
  ((await decline.findElement()) as HTMLElement).focus();
  await pressKeys('Escape');
  await expect.element(decline).toHaveFocus();
  await pressKeys('Enter');
  await expect.element(decline).not.toBeInTheDocument();
  expect([onAnswer.mock.calls.length, onDecline.mock.calls.length]).toEqual([0, 1]);
});

test.each(['locked', 'busy'])('a button that is %s says why, and does nothing', async (why) => {
  const onClick = vi.fn();
  mount(<VoiceCardButton icon={Mic} label="Share" {...{ [why]: 'Not yet' }} onClick={onClick} />);
  // Reaching it with Tab is part of the test: a button with the native `disabled` would be
  // skipped, and its tooltip would never show.
  await pressKeys('Tab');
  await expect.element(page.getByRole('tooltip')).toHaveTextContent('Not yet');
  await pressKeys('Enter');
  // The reason has replaced "Share" as the accessible name, so the button is now found by it.
  await press(button('Not yet'));
  expect(onClick).not.toHaveBeenCalled();
});

// The limit is 44rem, which is 704px at 16px to the rem, and it is inclusive: at 704 the call is
// hidden, at 720 it shows.
test.each([
  { width: 704, call: false },
  { width: 720, call: true },
])('at $width px a call stands beside its chat: $call', async ({ width, call }) => {
  const { container } = mount(<CallSplit call="Waiting for others">On the bench</CallSplit>);
  container.style.width = `${width}px`;
  const chat = await page.getByRole('region', { name: 'Chat' }).findElement();
  // `w-96` is 384px, and `clientWidth` leaves out the 1px border, which gives 383. Without the
  // call, the chat has the full width and no border. A precision of -1 allows a difference of less
  // than 5px.
  expect(chat.clientWidth).toBeCloseTo(call ? 383 : width, -1);
  expect(page.getByText('Waiting for others').element().checkVisibility()).toBe(call);
});
