/**
 * What happens when others take away what somebody is at: nothing stays open about it, the keyboard goes
 * on from a place that makes sense, and what was typed is still there or can be copied.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { createRpc } from '#realtime/rpc.ts';
import { voice } from '#src/calls/controller/voice.ts';
import { giveVoices } from '#src/calls/testing/caller.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openProjectSettings } from '#src/project-settings/project-settings.tsx';
import { openSchedules } from '#src/schedules/group-schedules.tsx';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { offer } from '#src/workspace/features.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { getPlace } from '#src/workspace/place.ts';
import { CARDS } from '#src/workspace/place-store.ts';
import { toast } from '#storybook/src/lib/toast.ts';
import { focusIsLost } from '#weftkit/core/foundation/popups/focus/focus-state.ts';
import { hover, press, pressKeys, type } from '#weftkit/testing/gestures.ts';
import { focused } from '#weftkit/testing/questions.ts';

/**
 * The cases type this, and the test looks for it in the field or in what was copied.
 */
const WORDS = 'half a thought';

/** Ann is an admin where Bob is the owner, and Cat a member. */
async function openShared() {
  const { backend, bob, ann } = await openWorkspace();
  const { serverId } = await bob.servers.create({ name: 'Rowing' });
  // The same code lets in Ann and, later, everybody whom `addCat` makes.
  const code = await bob.invites.create({ serverId });
  await rpc.invites.join({ code });
  // Bob gives and takes the role, as Ann can't be the one who does it to herself here. Cases that
  // take it give it back in `after`.
  const setAdmin = (on: boolean) =>
    bob.members.setRole({ serverId, memberId: ann.id, role: 'admin', on });
  await setAdmin(true);
  const makeChannel = (name: string, kind: 'text' | 'forum' | 'voice' = 'text') =>
    bob.channels.create({ serverId, name, type: kind });
  // Each case starts from this channel, and none of them removes it by itself.
  const home = await makeChannel('home');

  return {
    ann,
    bob,
    serverId,
    home,
    makeChannel,
    removeChannel: (channelId: string) => bob.channels.remove({ serverId, channelId }),
    setAdmin,

    // Cat has no page of her own: she acts through calls alone.
    async addCat() {
      const { id, address } = await backend.newPerson('cat');
      // The address stands for her session, so these calls are hers, while `rpc` goes on as Ann.
      const cat = createRpc({ baseUrl: address });
      await cat.invites.join({ code });
      await cat.messages.send({ channelId: home, text: 'meow' });
      return {
        id,
        address,
        rpc: cat,
        remove: () => bob.members.remove({ serverId, memberId: id }),
      };
    },

    // Waits for the place and then for the focus, as both follow the opening with a delay. A text
    // channel gives the keyboard to "Message #home" or its like, a forum to "New post".
    async go(channelId: string) {
      openPlace({ room: serverId, channelId }, { write: true });
      await expect.poll(() => getPlace().channel?._id).toBe(channelId);
      await expect.poll(focusedName).toMatch(/^(Message|New post)/);
    },
  };
}

/**
 * Taken from what `openShared` gives, so a new helper there reaches the cases without a second
 * list.
 */
type Shared = Awaited<ReturnType<typeof openShared>>;

/**
 * Two steps: `open` brings the page to the state in question, and the function it resolves to
 * takes the thing away. The test looks only after both are done. Without `stays`, no popup may be
 * left; without `words`, nothing is asked about the text.
 */
type Case = {
  /** Opens what it is about, and gives what others do then. */
  open: (shared: Shared) => Promise<() => unknown>;
  /** Where the keyboard goes on. */
  next: string | RegExp;
  /** What stays open all the same. */
  stays?: string;
  /** What was typed is still there, or is offered. */
  words?: 'stay' | 'offered';
  /** Puts back what the next ones need. */
  after?: (shared: Shared) => unknown;
};

/**
 * `exact` matters for plain names only; a pattern matches as it is written. The first match is
 * taken, as a name may stand in several places.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first();
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });
/**
 * Sets the focus without pressing, so that nothing opens or changes by it. The wait comes first,
 * because `element()` needs the target to be in the page.
 */
const focus = async (target: Locator) => {
  await expect.element(target).toBeVisible();
  (target.element() as HTMLElement).focus();
};

/** Opens the menu of a new message of Bob's, or of Ann's own. */
async function atMessage({ bob, home }: Shared, choice?: string, mine = false) {
  // Tells the messages of one test apart in the log: "Delete" on Ann's own gives "message Delete
  // true", the bare menu "message undefined false".
  const text = `message ${choice} ${mine}`;
  const id = await (mine ? rpc : bob).messages.send({ channelId: home, text });
  await press(page.getByRole('log').getByText(text, { exact: true }), { button: 'right' });
  await expect.element(item('Reply')).toBeVisible();
  if (choice) await press(item(choice));
  // Bob removes it even where Ann wrote it, so the change comes from outside her page.
  return () => bob.messages.remove({ id });
}

/**
 * For cases that begin at one control of a settings page; it resolves once that control has the
 * focus.
 */
const settings = async (name: string, at: Locator) => {
  openSettings(name);
  await focus(at);
};

/**
 * Each outer entry becomes one test with a workspace of its own. Its cases run in the order
 * written and share that workspace, so what one leaves behind is there for the next: "sails", made
 * for the menu of a row, is the row that the case after it starts from.
 */
const SCREENS: Record<string, Record<string, Case>> = {
  'a message': {
    menu: { open: (shared) => atMessage(shared), next: 'Messages' },
    'the question whether to delete it': {
      open: (shared) => atMessage(shared, 'Delete', true),
      next: 'Messages',
    },
    'the choice where to forward it': {
      open: (shared) => atMessage(shared, 'Forward'),
      next: 'Message #home',
    },
    'the picker of a reaction': {
      // The reaction button is reached by hovering the message. Waiting for the search field makes
      // sure that the picker has the keyboard before its message goes.
      async open({ bob, home }) {
        const id = await bob.messages.send({ channelId: home, text: 'Nice?' });
        await hover(page.getByRole('log').getByText('Nice?', { exact: true }));
        await press(button('Add reaction'));
        await expect.element(page.getByRole('combobox', { name: 'Search emoji' })).toHaveFocus();
        return () => bob.messages.remove({ id });
      },
      next: 'Messages',
    },
    'a correction': {
      // The field belongs to the message and goes with it, so the words can only be offered for
      // copying.
      async open(shared) {
        const take = await atMessage(shared, 'Edit', true);
        await expect.element(page.getByRole('textbox', { name: 'Edit message' })).toHaveFocus();
        await type(WORDS);
        return take;
      },
      next: 'Messages',
      words: 'offered',
    },
    'an answer': {
      async open(shared) {
        const take = await atMessage(shared, 'Reply');
        const bar = page.getByRole('button', { name: 'Cancel reply' });
        await expect.element(bar).toBeVisible();
        await type(WORDS);
        // Focus and words are the same before and after the removal. Without waiting for the bar
        // to go, the checks could pass before the page has heard of it.
        return async () => {
          await take();
          await expect.element(bar).not.toBeInTheDocument();
        };
      },
      next: 'Message #home',
      words: 'stay',
    },
  },

  'a channel': {
    'its composer': {
      // The composer goes with its channel. What was typed has to be offered, not carried into the
      // channel that opens instead.
      async open({ makeChannel, removeChannel, go }) {
        const id = await makeChannel('oars');
        await go(id);
        await type(WORDS);
        return () => removeChannel(id);
      },
      next: 'Messages',
      words: 'offered',
    },
    'a thread beside it': {
      // Channel and thread go at once, and the words come from the thread's field, not from the
      // channel's own.
      async open({ serverId, bob, makeChannel, removeChannel }) {
        const channelId = await makeChannel('ropes');
        const messageId = await bob.messages.send({ channelId, text: 'Which?' });
        const thread = await rpc.threads.create({ messageId });
        openPlace({ room: serverId, channelId, thread }, { write: true });
        await expect.element(page.getByRole('textbox', { name: /^Reply in/ })).toHaveFocus();
        await type(WORDS);
        return () => removeChannel(channelId);
      },
      next: 'Messages',
      words: 'offered',
    },
    'a thread alone, which moves where few may read': {
      async open({ serverId, bob, home, setAdmin }) {
        // A project is a channel as well: its `groupId` serves as a `channelId` in the calls
        // below.
        const { groupId } = await bob.projects.create({ serverId, name: 'Keel', purpose: 'Calm' });
        const access = { serverId, channelId: groupId, private: true, viewers: [] };
        await bob.channels.setAccess(access);
        // An admin would still see it there.
        await setAdmin(false);
        const messageId = await bob.messages.send({ channelId: home, text: 'How deep?' });
        const threadId = await rpc.threads.create({ messageId });
        openPlace({ room: serverId, channelId: home, thread: threadId });
        await press(page.getByRole('textbox', { name: /^Reply in/ }));
        await type(WORDS);
        // The channel stays open and the thread still exists. It only moves to where Ann, no
        // longer an admin and not among the viewers, can't follow.
        return () => bob.threads.move({ threadId, groupId });
      },
      next: 'Messages',
      words: 'offered',
      // Later cases of this group need the role, such as the one that waits for "Move to
      // category".
      after: ({ setAdmin }) => setAdmin(true),
    },
    'a new post': {
      // Here the words stand in the title of a post that was never sent, so no conversation holds
      // them.
      async open({ makeChannel, removeChannel, go }) {
        const id = await makeChannel('ideas', 'forum');
        await go(id);
        await press(button('New post'));
        await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
        await type(WORDS);
        return () => removeChannel(id);
      },
      next: 'Messages',
      words: 'offered',
    },
    'the menu of its row': {
      async open({ makeChannel, removeChannel }) {
        const id = await makeChannel('boats');
        // Made after "boats", so that a row is left for the focus to go to when that one vanishes.
        await makeChannel('sails');
        await focus(button('boats'));
        // The keys open the menu from the focused row, so the row is where the focus would return,
        // and it is gone.
        await pressKeys('Shift+F10');
        await expect.element(item('Move to category')).toBeVisible();
        return () => removeChannel(id);
      },
      next: 'sails',
    },
    'the right to move it': {
      async open({ setAdmin }) {
        await focus(button('sails'));
        // The focus is meant to stay where it is, so the name alone wouldn't show that the change
        // has arrived. Another button that needs the same right serves as the sign.
        return async () => {
          await setAdmin(false);
          const other = button("Change the channel's icon and color");
          await expect.element(other).not.toBeInTheDocument();
        };
      },
      next: 'sails',
      after: ({ setAdmin }) => setAdmin(true),
    },
    'its name, with the right to change it': {
      async open({ setAdmin }) {
        // The name in the header is a button that turns into a field. The search is limited to the
        // main pane, as the row in the list has the same name.
        await focus(page.getByRole('main').getByRole('button', { name: 'home', exact: true }));
        await pressKeys('Enter');
        await expect.element(page.getByRole('textbox', { name: 'Channel name' })).toHaveFocus();
        return () => setAdmin(false);
      },
      next: 'Pinned messages',
      after: ({ setAdmin }) => setAdmin(true),
    },
  },

  'somebody who leaves': {
    'their card': {
      async open({ addCat }) {
        const cat = await addCat();
        // The name is accepted with either kind of apostrophe.
        await press(button('cat’s profile').or(button("cat's profile")));
        await focus(button('Block'));
        // Handed over without being called: the test runs it once the card is open and "Block" has
        // the focus.
        return cat.remove;
      },
      next: 'cat’s profile',
      stays: 'cat’s profile',
    },
    'the question whether to ban them': {
      // Two layers lie over each other here, the question over the settings. Only the question
      // goes, and the focus lands on a button of some row that is left.
      async open({ addCat }) {
        const cat = await addCat();
        await settings('server-people', button('Moderate cat'));
        await pressKeys('Enter');
        await press(item('Ban'));
        await expect.element(page.getByPlaceholder('Reason (optional)')).toHaveFocus();
        return cat.remove;
      },
      next: /^(What|Moderate) /,
      stays: 'Settings',
    },
    'their menu in a call': {
      async open({ serverId, bob, makeChannel, addCat }) {
        const channelId = await makeChannel('deck', 'voice');
        const { id, address, rpc: theirs } = await addCat();
        const sessions = `${address}/api/voice/sfu/sessions?room=${channelId}`;
        // Cat has no page, so her session is fetched by hand. Reporting it with no tracks is
        // enough to list her in the call.
        const { session } = await (await fetch(sessions, { method: 'POST', body: '{}' })).json();
        await theirs.voice.joined({ channelId, peer: session, tracks: {} });
        await focus(
          page.getByRole('list', { name: 'In deck' }).getByRole('group', { name: 'cat' }),
        );
        await pressKeys('Shift+F10');
        await expect.element(page.getByRole('menuitem', { name: 'Volume' })).toHaveFocus();
        // This only ends her part in the call; she stays a member of the server.
        return () => bob.voice.disconnect({ serverId, userId: id });
      },
      next: 'deck',
    },
  },

  'the settings of a server': {
    'its rules, with the right to change them': {
      // The page with the rules needs the role. The settings stay open without it, and the focus
      // goes on at "People".
      async open({ setAdmin }) {
        await settings('server', page.getByRole('textbox', { name: 'Rules' }));
        await type(WORDS);
        return () => setAdmin(false);
      },
      next: 'People',
      stays: 'Settings',
      words: 'offered',
      after: ({ setAdmin }) => setAdmin(true),
    },
    'what a member can do': {
      // Any name will do for the next focus, as long as it isn't empty: the details of somebody
      // who left give way to another view.
      async open({ addCat }) {
        const cat = await addCat();
        await settings('server-people', button('What cat can do'));
        await pressKeys('Enter');
        await focus(page.getByRole('switch', { name: 'Moderator' }));
        return cat.remove;
      },
      next: /./,
      stays: 'Settings',
    },
    'all of them': {
      // Has to stay the last case of its group, since it removes the server in which the others
      // take place.
      async open({ serverId, bob }) {
        await settings('server', page.getByRole('textbox', { name: 'Rules' }));
        return () => bob.servers.remove({ serverId });
      },
      next: 'Messages',
    },
  },

  'a server': {
    'its menu': {
      async open({ serverId, bob }) {
        await press(button('Rowing'));
        await focus(item('Leave server'));
        return () => bob.servers.remove({ serverId });
      },
      next: 'Messages',
    },
  },

  'a call': {
    'the right to speak': {
      // The button that had the focus changes its name instead of vanishing, so the keyboard
      // should stay on it.
      async open(shared) {
        await join(shared);
        return () => shared.bob.voice.moderate({ ...annIn(shared), mute: true });
      },
      next: 'Server muted',
      // Lifts the muting, so the next case can find a "Mute" button again after joining.
      after: (shared) => shared.bob.voice.moderate({ ...annIn(shared), mute: false }),
    },
    'all of it': {
      async open(shared) {
        await join(shared);
        return () => shared.bob.voice.disconnect(annIn(shared));
      },
      next: 'Message #home',
    },
    'its channel': {
      // `join` makes a new "deck" each time and gives its id, so this removes the one that Ann is
      // in.
      async open(shared) {
        const channelId = await join(shared);
        return () => shared.removeChannel(channelId);
      },
      next: 'Message #home',
    },
    'a ring': {
      // Ann hasn't joined anything yet: only the ring is on her screen, and Bob takes it back
      // himself.
      async open({ ann, bob }) {
        const dmId = await bob.dms.open({ userId: ann.id });
        await bob.voice.ring({ dmId });
        await focus(button('Answer'));
        return () => bob.voice.decline({ dmId });
      },
      next: 'Message #home',
    },
  },

  'a bot': {
    'its card': {
      // The card is opened by key from the member list, so the focus would return to a row that
      // goes with the bot. A person's row takes it instead.
      async open(shared) {
        const bot = await makeBot(shared);
        const members = page.getByRole('complementary', { name: 'Members' });
        await focus(members.getByRole('button', { name: bot.name }));
        await pressKeys('Enter');
        await focus(button('Change its face'));
        return bot.remove;
      },
      next: /ann|bob/,
    },
    'what a copy of it is to do': {
      // The words are for a copy not yet made, and the bot they refer to is gone, so they are
      // offered.
      async open(shared) {
        const bot = await makeBot(shared);
        const members = page.getByRole('complementary', { name: 'Members' });
        await focus(members.getByRole('button', { name: bot.name }));
        await pressKeys('Enter');
        await press(button('Remix'));
        await expect.element(page.getByRole('textbox', { name: /^Remix/ })).toHaveFocus();
        await type(WORDS);
        return bot.remove;
      },
      next: 'Set up a bot',
      words: 'offered',
    },
    'its computer': {
      async open(shared) {
        const bot = await makeBot(shared);
        // An offer is missing when no feature brings it; then nothing opens and the wait below
        // fails.
        offer('openBotComputer')?.(bot.id);
        await expect.element(page.getByRole('textbox', { name: /^Message @/ })).toHaveFocus();
        return bot.remove;
      },
      next: 'Message #home',
    },
    'the link to it': {
      async open(shared) {
        const bot = await makeBot(shared);
        // Sharing takes the bot as the room lists it, so it is fetched as Ann sees it and not
        // taken from `makeBot`.
        const [shown] = await rpc.bots.list({ room: shared.serverId });
        if (shown) void offer('shareBot')?.(shown);
        await focus(button('Copy'));
        return bot.remove;
      },
      next: 'Message #home',
    },
  },

  'a project': {
    'a ticket’s place': {
      async open(shared) {
        const { groupId, save } = await makeProject(shared);
        await press(page.getByRole('tab', { name: 'Tickets' }));
        await focus(button(/Glue$/));
        return async () => {
          // The ticket was saved with version 0 when it was made, so this save follows version 1.
          await save('Glue', 1, 'done');
          // The ticket keeps its name when it moves, so the name alone wouldn't tell that it did.
          // Ann's own view of the records is asked until it says "done".
          const done = async () => (await rpc.projects.get({ groupId }))?.records;
          await expect.poll(done).toContainEqual(expect.objectContaining({ status: 'done' }));
        };
      },
      next: /Glue$/,
    },
    'a memory': {
      async open(shared) {
        const { groupId } = await makeProject(shared);
        await press(page.getByRole('tab', { name: 'Context' }));
        await press(button(/^fuses/));
        await press(button('Edit fuses'));
        await expect.element(page.getByRole('textbox', { name: 'Text' })).toHaveFocus();
        await type(WORDS);
        // The time of the stored memory is read before the deletion, which has to pass it along.
        const { memoryFiles = [] } = (await rpc.projects.get({ groupId })) ?? {};
        const at = memoryFiles[0]?.at ?? 0;
        // The field keeps both focus and text, so the vanished entry is the only sign that the
        // deletion has reached the page.
        return async () => {
          await shared.bob.projects.memory({ groupId, operation: 'delete', name: 'fuses', at });
          await expect.element(button(/^fuses/)).not.toBeInTheDocument();
        };
      },
      next: 'Text',
      words: 'stay',
    },
    'a new ticket': {
      async open(shared) {
        const { groupId } = await makeProject(shared);
        await press(page.getByRole('tab', { name: 'Tickets' }));
        await press(button('New ticket'));
        await expect.element(page.getByRole('textbox', { name: 'Title' })).toHaveFocus();
        await type(WORDS);
        // Removing the channel removes the project, and the unsaved ticket loses the panel it
        // stood in.
        return () => shared.removeChannel(groupId);
      },
      next: 'Messages',
      words: 'offered',
    },
    'a thread of it': {
      // The thread belongs to the project's channel, so it closes although nobody touched the
      // thread itself.
      async open(shared) {
        const { groupId } = await makeProject(shared);
        const messageId = await shared.bob.messages.send({ channelId: groupId, text: 'Oars' });
        const thread = await shared.bob.threads.create({ messageId });
        openPlace({ room: shared.serverId, channelId: groupId, thread });
        await press(page.getByRole('textbox', { name: /^Reply in thread/ }));
        await type(WORDS);
        return () => shared.removeChannel(groupId);
      },
      next: 'Messages',
      words: 'offered',
    },
    'a card of it': {
      // `CARDS` stands where a channel's id would, and opens the cards of the server. The first
      // two cases of this group leave their projects in place, so there are other cards for the
      // focus to go to.
      async open(shared) {
        const { groupId } = await makeProject(shared);
        openPlace({ room: shared.serverId, channelId: CARDS });
        await focus(button(/^Open card .*Glue$/));
        await pressKeys('Enter');
        await expect.element(page.getByRole('dialog')).toBeVisible();
        return () => shared.removeChannel(groupId);
      },
      next: /^Open card/,
    },
    'its settings': {
      // These settings lie over the workspace and were opened for one project, so here they close
      // as a whole, unlike those of a server when only the role goes.
      async open(shared) {
        const { groupId } = await makeProject(shared);
        openProjectSettings(groupId);
        await focus(page.getByRole('textbox', { name: 'Project instructions' }));
        await type(WORDS);
        return () => shared.removeChannel(groupId);
      },
      next: 'Messages',
      words: 'offered',
    },
    'its scheduled requests': {
      async open(shared) {
        const { groupId } = await makeProject(shared);
        openSchedules(groupId);
        await focus(page.getByRole('combobox', { name: 'Bot' }));
        return () => shared.removeChannel(groupId);
      },
      next: 'Messages',
    },
  },
};

/**
 * It stands below `SCREENS`, which works because the cases read it only when they run.
 */
const annIn = ({ ann, serverId }: Shared) => ({ serverId, userId: ann.id });

/**
 * Makes a voice channel and brings Ann into it, with the focus on "Mute" in the main pane.
 */
async function join({ serverId, bob, makeChannel }: Shared) {
  const channelId = await makeChannel('deck', 'voice');
  const target = { serverId, serverName: 'Rowing', channelId, channelName: 'deck' };
  await voice.join(target, { callOpen: true });
  await focus(page.getByRole('main').getByRole('button', { name: 'Mute', exact: true }));
  // Nobody can do anything about her before.
  const roster = () => bob.voice.roster({ serverId });
  // The roster is asked as Bob, who is the one to mute or disconnect her. It lists the channel by
  // its id once somebody is in it.
  await expect.poll(roster).toHaveProperty(channelId);
  return channelId;
}

async function makeBot({ bob, home }: Shared) {
  await bob.bots.command({ channelId: home, text: '/bot --ttl 30d keep our oars' });
  // The first one is the new one, since each case that makes a bot also removes it.
  const [bot] = await bob.bots.mine();
  if (!bot) throw new Error('No bot was made');
  // Its first reply changes what stands around it.
  await expect.poll(async () => (await rpc.bots.activity({ key: bot.id }))?.working).toBe(false);
  // Bob made the bot through calls, so Ann's page has to catch up before a case looks for it
  // there.
  await expect.element(button(`${bot.name}'s profile`)).toBeVisible();
  // The bot's id is its key in the calls, and `remove` comes ready to be handed over as the taking
  // away.
  return { ...bot, remove: () => bob.bots.remove({ key: bot.id }) };
}

/**
 * Gives a project with three open tickets and one memory, and leaves Ann in it.
 */
async function makeProject({ serverId, bob }: Shared) {
  const { groupId } = await bob.projects.create({ serverId, name: 'A boat', purpose: 'It floats' });
  // The title also serves as the record's key, so saving "Glue" again changes that ticket.
  // `version` is the one being replaced, 0 for a ticket that is new.
  const save = (title: string, version: number, status: 'open' | 'done') =>
    bob.projects.save({ groupId, recordKey: title, version, title, detail: '', status });
  // Saved one after another, so that their order is fixed.
  for (const title of ['Wood', 'Glue', 'Nails']) await save(title, 0, 'open');
  const memory = { name: 'fuses', description: 'They trip', text: 'One kettle at a time.' };
  await bob.projects.memory({ groupId, operation: 'write', create: true, ...memory });
  openPlace({ room: serverId, channelId: groupId });
  // What is opened about it needs it to be there.
  await expect.poll(() => getPlace().channel?._id).toBe(groupId);
  return { groupId, save };
}

/**
 * Names what has the keyboard: by its `aria-label`, else its first label, else its text. With
 * nothing focused it gives an empty string, which fails the patterns that the cases expect.
 */
function focusedName(): string {
  const element = focused();
  // Only form fields have labels; for other elements this is undefined and the text decides.
  const labels = (element as HTMLInputElement | undefined)?.labels;
  return element?.ariaLabel ?? labels?.[0]?.textContent ?? element?.textContent ?? '';
}

/**
 * `join` without an argument puts commas between, which makes one selector that matches any of the
 * four roles.
 */
const POPUPS = ['dialog', 'alertdialog', 'menu', 'listbox'].map((role) => `[role=${role}]`).join();

/**
 * Leaves out popups that are hidden or marked as closed but still in the page. Where a popup has
 * no label, its whole text stands for it, so the test asks only that the name is contained.
 */
const openPopups = () =>
  [...document.querySelectorAll<HTMLElement>(POPUPS)]
    .filter((popup) => popup.checkVisibility() && !popup.matches('[data-closed]'))
    .map((popup) => popup.ariaLabel ?? popup.textContent);

function hearTroubles() {
  // The spies only listen: what is said still reaches the console.
  const told = (['error', 'warn'] as const).map((name) => vi.spyOn(console, name));
  onTestFinished(() => {
    for (const spy of told) spy.mockRestore();
  });
  // Worked out at each call, so a single question at the end covers everything said since the
  // start.
  const all = () => told.flatMap(({ mock }) => mock.calls.map((said) => said.join(' ')));
  // Chromium says so whenever a row finds its height a frame later.
  return () => all().filter((said) => !said.includes('ResizeObserver loop'));
}

test.each(Object.entries(SCREENS))('when others take away %s', async (_, cases) => {
  const troubles = hearTroubles();
  const devices = giveVoices();
  onTestFinished(devices.restore);
  // Nothing is written to the real clipboard; the calls alone tell what would have been copied.
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  onTestFinished(() => copied.mockRestore());
  const shared = await openShared();

  for (const [name, { open, next, stays, words, after }] of Object.entries(cases)) {
    // Brings each case to the same start, with the focus in the composer of "home".
    await shared.go(shared.home);
    const take = await open(shared);
    await take();
    const about = { message: name };
    // The whole list is compared, so one popup too many fails as well as one that is missing.
    // `about` puts the case's name into the failure.
    await expect.poll(openPopups, about).toEqual(stays ? [expect.stringContaining(stays)] : []);
    // A plain string has to be contained, not equal: "deck" also fits a longer name with that
    // word.
    await expect.poll(focusedName, about).toMatch(next);
    expect(focusIsLost(), name).toBe(false);

    if (words === 'offered') {
      await expect.element(button('Copy what you wrote'), about).toBeVisible();
      await press(button('Copy what you wrote'));
      // The spy is shared by all cases of the group, so only its last call belongs to this one.
      expect(copied, name).toHaveBeenLastCalledWith(expect.stringContaining(WORDS));
    } else if (words === 'stay') {
      // An editable element that isn't a form field has no `value`; its text is taken instead.
      const { value = focused()?.textContent } = focused() as HTMLTextAreaElement;
      expect(value, name).toContain(WORDS);
    }
    const before = focused();
    // Having the focus isn't enough: the keyboard also has to get away from there, to something
    // else that can take it.
    await pressKeys('Shift+Tab');
    expect(focusIsLost() || focused() === before, name).toBe(false);

    // Clears what this case left before the next begins. A notice that stayed would let an old
    // "Copy what you wrote" pass for a new one.
    toast.dismiss();
    voice.leave();
    closeSettings();
    // One key press may close only the uppermost popup, so it repeats until none is left.
    while (openPopups().length) await pressKeys('Escape');
    // Comes after the cleaning up, so the role or the voice is given back while nothing of the
    // case is open.
    await after?.(shared);
  }
  // Asked once for the whole group, so an error in any case fails the test, though without naming
  // that case.
  expect(troubles()).toEqual([]);
});

test('what somebody still types as their channel goes reaches nobody, until they turn to another', async () => {
  const { makeChannel, removeChannel, go, home } = await openShared();
  await go(home);
  const short = await makeChannel('short');
  await go(short);
  await type(WORDS);
  await removeChannel(short);
  await expect.poll(focusedName).toBe('Messages');
  // These keys arrive while the log has the focus, as from somebody who hasn't noticed yet that
  // the channel is gone.
  await type(' and the rest');
  // Finds the composer of whichever channel is open now, since "short" no longer has one.
  const written = () => page.getByRole('textbox', { name: /^Message/ }).element().textContent;
  // Both are compared at once: the focus has stayed on the log, and nothing has reached the new
  // field.
  expect([focusedName(), written()]).toEqual(['Messages', '']);
  // Pressing the log is the sign that the person has turned to this channel; from then on, typing
  // goes to its field.
  await press(page.getByRole('log'));
  await type('On');
  // Exactly "On": the words typed in between were dropped, not kept back and added later.
  await expect.poll(written).toBe('On');
});
