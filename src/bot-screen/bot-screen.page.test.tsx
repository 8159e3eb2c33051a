/*
 * Plays exchanges between a bot and the person at the screen in a browser, mostly with functions
 * of the test in place of the backend. There, begin mounts a small page with BotScreen and starts
 * serveReplies; a call goes in through update, may wait for a press on an ask or notice, and comes
 * out as JSON through answer. Asks and notices live in state shared by the module, so begin also
 * registers a cleanup that ends the server and forgets the screen. The sign-out test goes through
 * the opened workspace and its messages instead.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import type { ScreenCallKind, ScreenReply } from '#backend/records/screen-call.ts';
import { systemClock } from '#realtime/clock.ts';
import { BotScreen } from '#src/bot-screen/bot-screen.tsx';
import { forgetScreen } from '#src/bot-screen/forget-screen.ts';
import { screen } from '#src/bot-screen/screen.ts';
import { serveReplies } from '#src/bot-screen/serve-replies.ts';
import { screenState } from '#src/bot-screen/state.ts';
import { reauth, rpc } from '#src/lib/backend/link.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import {
  Dialog,
  DialogContent,
  DialogTitle,
  DialogTrigger,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
} from '#storybook/src/components/ui/select.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';
import { find } from '#weftkit/testing/place.ts';
import { focused } from '#weftkit/testing/questions.ts';
import '#storybook/src/styles.css';

/**
 * Exact, because a name otherwise matches any button that merely contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Looks the field up at once, without waiting, so it has to be on the page already.
 */
const field = (name: string) => page.getByRole('textbox', { name }).element() as HTMLInputElement;

/**
 * A call refused as a whole has its error at the top; an act that ran but failed at a step has it
 * inside result.
 */
type Answer = {
  result?: { ok: boolean; error?: { message: string }; applied?: unknown[] };
  changes?: object[];
  error?: string;
};

/** A page with a bot at it, and a backend that lets it. */
function begin({
  lent = false,
  asker,
  take = async () => true,
  answer = async () => {},
}: Partial<{
  /**
   * A lent screen skips the first question for leave; guarded steps are still asked about.
   */
  lent: boolean;
  /**
   * When set, the order comes from somebody else, and the person is asked about its steps as a
   * whole.
   */
  asker: string;
  /**
   * Resolves with false when the call belongs to another window; a rejection stands for a lost
   * network.
   */
  take: () => Promise<boolean>;
  answer: () => Promise<void>;
}> = {}) {
  const takeBack = vi.fn();
  const onDelete = vi.fn();
  mount(
    <>
      <Dialog>
        <DialogTrigger>Settings</DialogTrigger>
        <DialogContent>
          <DialogTitle>Settings</DialogTitle>
          <Input aria-label="Name" defaultValue="Workshop" />
          <Switch aria-label="Loud" />
        </DialogContent>
      </Dialog>
      <Input aria-label="Motto" defaultValue="" />
      <DropdownMenu>
        <DropdownMenuTrigger>Mira</DropdownMenuTrigger>
        <DropdownMenuContent>
          <DropdownMenuItem variant="destructive" onSelect={onDelete}>
            Delete
          </DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      <BotScreen />
    </>,
  );
  const answers: string[] = [];
  // The clock cuts delays of up to 5,000 ms down to 20 and keeps longer ones: 1,000 becomes 20,
  // while 6,000 stays 6,000.
  const server = serveReplies({
    // Nobody waits for a second here.
    clock: { ...systemClock, after: (ms, run) => systemClock.after(ms > 5_000 ? ms : 20, run) },
    take,
    takeBack,
    async answer({ output }) {
      // Runs before the push, so a delivery that throws leaves no entry and answers counts only
      // those that arrived.
      await answer();
      answers.push(output);
    },
  });
  // One reply serves the whole test. Its messageId stays the same while the calls change, so a yes
  // or no given once carries over to later calls.
  let reply: ScreenReply = {
    messageId: crypto.randomUUID(),
    botId: 'b',
    bot: 'Pip',
    lent,
    ...(asker && { asker }),
    calls: [],
  };
  // An empty list of calls keeps the reply going; only server.update([]) takes the reply itself
  // away.
  const tell = (calls: ScreenReply['calls']) => {
    reply = { ...reply, calls };
    server.update([reply]);
  };
  // Without this, asks, notices and undo offers of one test would still be on show in the next.
  onTestFinished(() => {
    server.end();
    forgetScreen();
  });
  return {
    ...{ onDelete, answers, server, tell, takeBack },
    /** Calls, and resolves with what the bot hears. */
    async call(call: ScreenCallKind, input: object): Promise<Answer> {
      // Waits for exactly one answer more than before, so calls made this way must not overlap
      // with others that get answered.
      const before = answers.length;
      tell([{ id: crypto.randomUUID(), call, input: JSON.stringify(input) }]);
      await expect.poll(() => answers.length).toBe(before + 1);
      // Withdraws the answered call, so that later updates don't offer it again.
      tell([]);
      return JSON.parse(answers.at(-1) ?? '');
    },
  };
}

/**
 * Builds one step: set('Loud', true, 'setChecked') gives the ref 'Loud', the action 'setChecked'
 * and the args [true].
 */
const set = (ref: string, value: unknown, action = 'setValue') => ({ ref, action, args: [value] });

test('the first call asks for leave, the next ones do not, and the person sees who is there', async () => {
  const { call } = begin();
  // Not awaited here, because it settles only after the person has answered below.
  const first = call('act', { steps: [set('Motto', 'Mend it')] });
  await expect
    .element(page.getByRole('alertdialog'))
    .toHaveTextContent('Pip wants to use your screen');
  expect(field('Motto').value).toBe('');
  await press(button('Go ahead'));
  expect(await first).toMatchObject({ result: { ok: true } });
  await expect.element(page.getByText('Pip is using your screen')).toBeVisible();
  await press(field('Motto'));
  await type('!');
  // The person's "!" came after the bot's step, so the next answer reports it under changes, with
  // the bot's own text as previous.
  expect(await call('read', { text: 'Motto' })).toMatchObject({
    result: [{ label: 'Motto', value: 'Mend it!' }],
    changes: [{ label: 'Motto', value: 'Mend it!', previous: 'Mend it' }],
  });
  // The mark goes once the person has edited the field, as the value is no longer the bot's.
  expect(field('Motto').dataset.botChanged).toBeUndefined();
});

test('a bot reads all that is on the screen, or only what it looks for', async () => {
  const { call } = begin({ lent: true });
  const read = async (input: object) => {
    const { result } = await call('read', input);
    // Gives false when the result is no list, so an error answer fails the comparison instead of
    // throwing.
    return Array.isArray(result) && result.map(({ label }) => label);
  };
  // The fields inside the closed dialog and the buttons of the bot's notices are not among the
  // labels.
  expect(await read({})).toEqual(['Settings', 'Motto', 'Mira']);
  expect(await read({ text: 'motto' })).toEqual(['Motto']);
  expect(await read({ kind: 'dialog' })).toEqual(['Settings']);
  expect(await read({ within: 'Mira' })).toEqual(['Mira']);
});

test('after a no, all calls of the reply are told so, and nothing happens', async () => {
  const { call } = begin();
  const first = call('act', { steps: [set('Motto', 'Break it')] });
  await expect.element(button('Not now')).toBeVisible();
  await press(button('Not now'));
  const refusal = { error: "They don't want their screen used. Ask them to do it themselves." };
  // The second call belongs to the same reply, so it gets the refusal without a new question; if
  // it asked again, nobody would answer and this would hang.
  expect([await first, await call('read', {})]).toEqual([refusal, refusal]);
  expect(field('Motto').value).toBe('');
});

test('somebody without a mouse answers, and what lies below stays open', async () => {
  const { call } = begin();
  await press(button('Settings'));
  const first = call('read', {});
  const ask = page.getByRole('alertdialog');
  await expect.element(ask).toBeVisible();
  // Whoever writes goes on writing.
  await press(page.getByRole('textbox', { name: 'Name' }));
  await type('s');
  await pressKeys('F6');
  // F6 moves the focus from the field into the question and lands on the refusal.
  await expect.poll(() => focused()?.textContent).toBe('Not now');
  // Escape counts as a no and is used up by the question: the dialog below stays open and its
  // field gets the focus back.
  await pressKeys('Escape');
  expect((await first).error).toContain("don't want");
  await expect.element(page.getByRole('dialog', { name: 'Settings' })).toBeVisible();
  await expect.poll(focused).toBe(field('Name'));
  expect(field('Name').value).toBe('Workshops');
});

test('a guarded item of a menu is named, and the menu stays open for the answer', async () => {
  // Lent, so the only question comes from the guarded item itself.
  const { call, onDelete } = begin({ lent: true });
  const steps = [{ ref: 'Mira', action: 'press', args: ['Delete'] }];
  const refused = call('act', { steps });
  const ask = page.getByRole('alertdialog');
  await expect.element(ask).toHaveTextContent('Pip wants to press “Delete”');
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toBeVisible();
  // The bot can't answer for them.
  expect(JSON.stringify(screen.snapshot())).not.toContain('Go ahead');
  await press(button('Not now'));
  // The no sits inside result, since it refuses this step and not the whole reply. That is why the
  // same steps can be asked about again below.
  expect((await refused).result?.error?.message).toContain('The person said no');

  const allowed = call('act', { steps });
  await expect.element(ask).toBeVisible();
  await press(button('Go ahead'));
  expect(await allowed).toMatchObject({ result: { ok: true } });
  // Counts over both runs, so it also proves that the refused one deleted nothing.
  expect(onDelete).toHaveBeenCalledOnce();
});

test('"Stop" ends the running call, and nothing changes after it', async () => {
  const { call, answers, tell } = begin({ lent: true });
  await call('read', { text: 'Motto' });
  const steps = [{ ref: 'Mira', action: 'press', args: ['Delete'] }, set('Motto', 'Too late')];
  // Three calls wait in line, and "Stop" is pressed while the first still has its question open.
  const calls = ['a', 'b', 'c'].map((id) => ({
    ...{ id: `${id}${Math.random()}`, call: 'act' as const },
    input: JSON.stringify({ steps }),
  }));
  tell(calls);
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  await press(button('Stop'));
  // One answer from the read above and three refusals. The two calls behind the first are told no
  // without ever having begun.
  await expect.poll(() => answers.length).toBe(4);
  expect(answers.slice(1).every((answer) => answer.includes("don't want"))).toBe(true);
  expect(field('Motto').value).toBe('');
  await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
});

// Both cases have several changes to make, so that "Stop" can land between the first and the last.
test.each<{ name: string; call: ScreenCallKind; input: object }>([
  {
    name: 'the pointer glides',
    call: 'act',
    input: {
      steps: [
        set('Motto', 'a'),
        { ref: 'Mira', action: 'setOpen', args: [true] },
        set('Motto', 'b'),
      ],
    },
  },
  {
    name: 'suggestions go on',
    call: 'suggest',
    input: { changes: ['a', 'b', 'c', 'd', 'e'].map((value) => ({ ref: 'Motto', value })) },
  },
])('"Stop" works while $name', async ({ call: kind, input }) => {
  const { call } = begin({ lent: true });
  const answer = call(kind, input);
  await expect.element(button('Stop')).toBeVisible();
  // Clicks directly and reads the value in the same turn, so nothing can run between the click and
  // the reading.
  (button('Stop').element() as HTMLElement).click();
  const { value } = field('Motto');
  expect((await answer).error).toContain("don't want");
  // The last value of each case, "b" or "e", would mean that the stop came too late to prove
  // anything.
  expect(value).not.toBe(kind === 'act' ? 'b' : 'e');
  // Once the answer is in, the field must still hold what it held at the click.
  expect(field('Motto').value).toBe(value);
});

test('"Undo" says what has to be open, stays on offer, and then puts everything back', async () => {
  const { call } = begin({ lent: true });
  // The order matters: the press opens the dialog that holds the fields of the next two steps.
  const changed = await call('act', {
    steps: [
      { ref: 'Settings', action: 'press' },
      set('Name', 'Acme'),
      set('Loud', true, 'setChecked'),
    ],
  });
  expect(changed).toMatchObject({ result: { ok: true } });
  expect(field('Name').dataset.botChanged).toBe('Pip');
  // Above the open dialog, by keys alone.
  await pressKeys('F6');
  await expect.poll(() => focused()?.textContent).toBe('Undo');
  // Puts the focus back into the dialog, so that Escape closes it and not something in the
  // notices.
  await press(page.getByRole('textbox', { name: 'Name' }));
  await pressKeys('Escape');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  await press(button('Undo'));
  // With the dialog closed its fields can't be reached, so the notice names what to open and the
  // offer stays for a second try.
  await expect.element(page.getByText('Open Settings to undo this')).toBeVisible();
  await press(button('Settings'));
  await expect.poll(() => field('Name').value).toBe('Workshop');
  await press(button('Undo'));
  await expect.element(button('Undo')).not.toBeInTheDocument();
});

test('a suggestion waits for the person, who keeps or reverts it', async () => {
  const { call } = begin({ lent: true });
  // Only the first entry can be applied: no control is called "None", and null is no change at
  // all. The match below demands a list of exactly one.
  const changes = [{ ref: 'Motto', value: 'Mend it' }, { ref: 'None', value: 1 }, null];
  expect(await call('suggest', { note: 'a motto', changes })).toMatchObject({
    result: { applied: [{ key: 'value', value: 'Mend it' }] },
  });
  await expect.element(page.getByText('Pip suggests a motto')).toBeVisible();
  await press(button('Revert'));
  // Reverting restores the empty text from before the suggestion and takes the bot's mark off the
  // field.
  await expect.poll(() => field('Motto').value).toBe('');
  expect(field('Motto').dataset.botChanged).toBeUndefined();
});

test('a call that another window has taken is left alone', async () => {
  // Handed out in turn: the first call is refused to this window, the second is granted.
  const isOurs = [false, true];
  const { answers, tell } = begin({ lent: true, take: async () => isOurs.shift() ?? true });
  tell([
    { id: 'taken', call: 'act', input: JSON.stringify({ steps: [set('Motto', 'x')] }) },
    { id: 'ours', call: 'read', input: JSON.stringify({ text: 'Motto' }) },
  ]);
  // Calls run in turn: the first would have been answered before.
  await expect.poll(() => answers.length).toBeGreaterThan(0);
  // The first answer is the read, and it still sees an empty Motto, so the call taken elsewhere
  // neither ran nor replied.
  expect(JSON.parse(answers[0] ?? '')).toMatchObject({ result: [{ label: 'Motto', value: '' }] });
});

test('nobody is said to use the screen for a reply that ended while its call was taken', async () => {
  // Held open by hand, so that the reply can end while take is still pending.
  const line = Promise.withResolvers<boolean>();
  const take = vi.fn(() => line.promise);
  const { server, tell } = begin({ lent: true, take });
  tell([{ id: 'late', call: 'read', input: '{}' }]);
  await expect.poll(() => take.mock.calls.length).toBe(1);
  // Ends the reply first; only then does take succeed, which is the order under test.
  server.update([]);
  line.resolve(true);
  // Leaves the late continuation a frame in which it could wrongly register a use.
  await new Promise(requestAnimationFrame);
  expect(screenState.get().uses).toEqual([]);
});

test('while the network is away, a call waits, and is run and answered once', async () => {
  // Each call of away makes its own counter: with left at 3, 2 and 1 the function throws, and at 0
  // the fourth try gets through.
  const away = () => {
    let left = 3;
    return async () => {
      if (left--) throw new Error('No network');
      return true;
    };
  };
  // Separate from the counter for take, so taking and answering each fail three times.
  const back = away();
  const { call, answers } = begin({
    lent: true,
    take: away(),
    answer: async () => void (await back()),
  });
  const { result } = await call('act', { steps: [set('Motto', 'Once')] });
  // The length shows that the retries delivered a single answer.
  expect([result?.ok, field('Motto').value, answers.length]).toEqual([true, 'Once', 1]);
});

test('when the person goes, all that bots began here ends without a word', async () => {
  const { call, answers, server, tell } = begin({ lent: true });
  await call('suggest', { changes: [{ ref: 'Motto', value: 'Mine' }] });
  const steps = [{ ref: 'Mira', action: 'press', args: ['Delete'] }, set('Motto', 'Too late')];
  // Uses tell instead of call, because no answer is meant to come and call would wait for one.
  tell([{ id: 'late', call: 'act', input: JSON.stringify({ steps }) }]);
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  server.end();
  forgetScreen();
  const notices = document.querySelector('[data-slot=bot-screen-notices]') as HTMLElement;
  await expect.poll(() => notices.textContent).toBe('');
  // The one answer is that of the suggestion. Its text stays in the field, for leaving reverts
  // nothing, and the waiting act is dropped unanswered.
  expect([answers.length, field('Motto').value]).toEqual([1, 'Mine']);
});

test('whoever signs out during a call and comes back finds nothing of it done again', async () => {
  const { serverId, idOf } = await openWorkspace();
  const channelId = idOf('workshop');
  openPlace({ room: serverId, channelId });
  // Here BotScreen fetches and serves the calls itself, because somebody is signed in.
  mount(<BotScreen />);
  const taken: Promise<unknown>[] = [];
  const { fetch } = window;
  // Keeps what the backend says to each attempt to take a call. The response is cloned because a
  // body can be read only once and the app needs it too.
  window.fetch = (address, options) => {
    const answer = fetch(address, options);
    if (String(address).endsWith('bots.takeScreenCall')) {
      taken.push(answer.then((response) => response.clone().json()));
    }
    return answer;
  };
  const { signedIn } = signedInBridge;
  onTestFinished(() => {
    window.fetch = fetch;
    signedInBridge.signedIn = signedIn;
  });

  const text = '@pip set "Message #workshop" to "Twice" then press "Send"';
  await rpc.messages.send({ channelId, text });
  // Gives the general leave; the question that follows is about the guarded "Send" and is left
  // open on purpose.
  await press(button('Go ahead'));
  const ask = page.getByRole('alertdialog');
  await expect.element(ask).toHaveTextContent('Sends this message as you');
  // From here on the page counts as signed out once reauth has run, which must also remove the
  // open question.
  signedInBridge.signedIn = async () => false;
  await reauth();
  await expect.element(ask).not.toBeInTheDocument();
  signedInBridge.signedIn = signedIn;
  // Marks where the attempts after the return begin, so taken[before] is the first of them.
  const before = taken.length;
  await reauth();
  await expect.poll(() => taken.length).toBeGreaterThan(before);
  // False means that the call was already taken before the sign-out, so it is not run a second
  // time.
  expect(await taken[before]).toEqual({ data: false });
  expect(ask.query()).toBeNull();
});

test('what others have done on a lent screen asks once, as a whole, and ends the loan with "Stop"', async () => {
  const { call, takeBack } = begin({ lent: true, asker: 'Ben' });
  // Stands for a part of the page with private conversations; its label must not reach a bot that
  // works for somebody else.
  mount(
    <div data-conversations="">
      <Input aria-label="Ann and Bob" defaultValue="" />
    </div>,
  );
  const seen = await call('read', {});
  expect(JSON.stringify(seen)).not.toContain('Bob');

  const steps = [set('Motto', 'I am a fool'), { ref: 'Settings', action: 'press' }];
  // "Loud" is inside the dialog that the second step opens, so the question has to describe it
  // before it is on the page.
  const asked = call('act', { steps: [...steps, set('Loud', true, 'setChecked')] });
  const ask = page.getByRole('alertdialog');
  await expect
    .element(ask)
    .toHaveTextContent(
      'Pip wants to change “Motto” to “I am a fool”, press “Settings”, and change “Loud” to “on”',
    );
  await expect.element(ask).toHaveTextContent('Ben asks for this on the screen that you lend');
  await press(button('Go ahead'));
  expect(await asked).toMatchObject({ result: { ok: true }, changes: [] });
  expect(field('Motto').value).toBe('I am a fool');

  const again = call('act', { steps: [set('Name', 'So am I')] });
  await press(button('Not now'));
  // The yes covered the first order only. A new one asks again, and a no to it leaves the loan
  // itself standing.
  expect((await again).result?.ok).toBe(false);
  await press(button('Stop'));
  // Exactly one call, with the botId that begin gives its reply.
  expect(takeBack.mock.calls).toEqual([['b']]);
});

test('one guarded change asks once, and says all that it does', async () => {
  const { call } = begin({ lent: true });
  // Neither control is guarded by itself; the attribute on the element around them applies to
  // both.
  mount(
    <div data-agent-confirm="Changes this for everybody">
      <Slider aria-label="Effort" defaultValue={[10]} />
      <Select defaultValue="low">
        <SelectTrigger aria-label="Speed" />
        <SelectContent>
          <SelectItem value="low">Low</SelectItem>
          <SelectItem value="high">High</SelectItem>
        </SelectContent>
      </Select>
    </div>,
  );
  const asks: (string | null)[] = [];
  // Answers in place of the person and notes each wish, so a second question for the same change
  // would show up as an extra entry.
  const leave = screenState.subscribe(() => {
    const [ask] = screenState.get().asks;
    if (!ask) return;
    asks.push(ask.wish);
    // Put off, because answering sets screenState again, and here its subscribers are still being
    // told of the last change.
    queueMicrotask(() => ask.answer(true));
  });
  onTestFinished(leave);
  const steps = [set('Effort', 90), set('Speed', 'high')];
  expect(await call('act', { steps })).toMatchObject({ result: { ok: true } });
  // The step said "high"; the wish shows the label that the person sees, "High".
  expect(asks).toEqual(['change “Effort” to “90”', 'change “Speed” to “High”']);
});

test.each([480, 1280])('asks and notices have no fault at %i px', async (width) => {
  await page.viewport(width, 800);
  onTestFinished(() => page.viewport(1280, 820));
  const { call } = begin({ lent: true });
  // Leaves a notice behind, so that the check below sees notices and a question together.
  await call('act', { steps: [set('Motto', 'x')] });
  const refused = call('act', { steps: [{ ref: 'Mira', action: 'press', args: ['Delete'] }] });
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  expect(await faults(find(document, '[data-slot=bot-screen-notices]'))).toEqual([]);
  await press(button('Not now'));
  // Lets the refused call finish before the cleanup ends the server.
  await refused;
});
