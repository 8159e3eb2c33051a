/*
 * Works the server pages of the settings in a browser, finding things by role and name, and checks
 * the outcome on screen and over RPC. Every test opens a workspace of its own: the imported rpc
 * acts for ann, whose page is open, while bob and further people act through clients of their own.
 * backend.misbehave makes a procedure hang, lose its answer or fail, and backend.behave ends that,
 * so loading and failure states can be looked at for as long as a test needs them.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { createRpc } from '#realtime/rpc.ts';
import { draftsAt } from '#src/drafts/drafts.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { closeSettings, openSettings } from '#src/settings-state.ts';
import { notice } from '#src/testing/notice.ts';
import { openWorkspace } from '#src/testing/open-workspace.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { getPlace } from '#src/workspace/place.ts';
import type { Place } from '#src/workspace/place-store.ts';
import { faults } from '#weftkit/testing/faults.ts';
import { press, pressKeys, type } from '#weftkit/testing/gestures.ts';

/**
 * Exact names matter: 'Reports' must not find 'Reports 1 open report', which is how a test can
 * tell that nothing waits there any more.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
const item = (name: string) => page.getByRole('menuitem', { name, exact: true });

/** Buttons of a row are named by whom they are about. */
const RULES = { 'label-content-name-mismatch': { enabled: false } };

/** Goes there with the tab key alone, and presses. */
async function reach(target: Locator) {
  // element() throws while nothing matches, so a target that is still loading has to be waited for
  // first.
  await expect.element(target).toBeVisible();
  // The target is looked up anew on every round, so a rerender that swaps its node doesn't make
  // the loop run past it.
  for (let count = 0; document.activeElement !== target.element(); count++) {
    // Focus can go round a page for ever. A target that the tab key can't get to fails here after
    // 251 presses, with its selector in the message, and not by a bare timeout.
    if (count > 250) throw new Error(`The keyboard never gets to ${target.selector}`);
    await pressKeys('Tab');
  }
  // Space works buttons and switches alike, but in a textarea it would be typed, so there the
  // focus alone is enough.
  if (!target.element().matches('textarea')) await pressKeys('Space');
}

/** For what stands below a long list, which moves while its rows find their heights. */
async function pressThere(target: Locator) {
  // Being in the document is enough, as the target may lie outside the scrolled part; focus()
  // brings it into view. Enter then goes to whatever has the focus, while a click could land where
  // the target stood a moment ago.
  await expect.element(target).toBeInTheDocument();
  (target.element() as HTMLElement).focus();
  await pressKeys('Enter');
}

/** Chooses a picture in the only file chooser there is. */
async function choosePicture(name: string) {
  // Drawn on the spot, so that the upload gets a real PNG; convertToBlob makes that type unless
  // told otherwise.
  const canvas = new OffscreenCanvas(8, 8);
  canvas.getContext('2d')?.fillRect(0, 0, 8, 8);
  // A file input accepts only a FileList, which can't be constructed, but a DataTransfer hands one
  // out.
  const files = new DataTransfer();
  files.items.add(new File([await canvas.convertToBlob()], name, { type: 'image/png' }));
  const chooser = document.querySelector<HTMLInputElement>('[data-setting] input[type=file]');
  if (chooser) chooser.files = files.files;
  // Setting files from a script fires no event. This one has to bubble, since React listens at its
  // root.
  chooser?.dispatchEvent(new Event('change', { bubbles: true }));
}

/** The text of the next file that the page saves. */
function nextFile(): () => Promise<string> {
  // The spy still calls through, so saving goes on as usual. It has to be in place before the
  // press that saves, hence a function that is called first and a second one that waits.
  const make = vi.spyOn(URL, 'createObjectURL');
  onTestFinished(() => make.mockRestore());
  return async () => {
    await expect.poll(() => make.mock.calls.length).toBe(1);
    const [blob] = make.mock.calls[0] ?? [];
    return blob instanceof Blob ? blob.text() : '';
  };
}

// The same story runs twice, each time in a new workspace; only the way of using a target differs.
test.each([
  { by: 'clicks', use: (target: Locator) => press(target) },
  { by: 'the keyboard alone', use: reach },
])(
  'by $by, a new server is set up, opens, meets a raid, and its log tells it all',
  async ({ use }) => {
    const { backend, bob, serverId, idOf } = await openWorkspace({ channels: ['water'] });
    const dan = createRpc({ baseUrl: (await backend.newPerson('dan')).address });
    const seenBy = async (who: typeof bob) => (await who.servers.get({ serverId })) ?? undefined;
    // The name is not exact here, so 'Reports' still finds its button when a count of open reports
    // is added to it.
    const goTo = (name: string) =>
      use(page.getByRole('navigation', { name: 'Settings' }).getByRole('button', { name }));
    openSettings('server');

    const rules = page.getByRole('textbox', { name: 'Rules' });
    await use(rules);
    await type('Be kind');
    // No save button is pressed: going on to another page takes the focus from the field, and that
    // saves the rules. bob reads them below, which shows that they got to the backend.
    await goTo('Emoji');
    await expect.poll(async () => (await seenBy(bob))?.rules).toMatch(/Be kind/);
    await choosePicture('Oar (new).png');
    // emojiName drops '.png', lowers the case and turns each run of other characters into one
    // underscore: 'Oar (new)' becomes 'oar_new_'.
    await expect.element(page.getByText(':oar_new_:')).toBeVisible();
    expect(await bob.emoji.list({ serverId })).toMatchObject([{ name: 'oar_new_' }]);
    await use(button('Remove oar_new_'));
    await use(page.getByRole('alertdialog').getByRole('button', { name: 'Remove' }));
    await expect.element(page.getByText('No custom emoji yet.')).toBeVisible();
    // The question has to be gone before the next step goes for the navigation behind it.
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();

    await goTo('People');
    // The rows of members wait for the invite links above them, so this button tells that the page
    // has settled.
    await expect.element(button('Revoke all')).toBeVisible();
    await use(button('What bob can do'));
    await use(page.getByRole('switch', { name: 'Moderator' }));
    await expect.poll(async () => (await seenBy(bob))?.can).toContain('can_timeout');

    await goTo('Overview');
    await use(button('Make public'));
    const question = page.getByRole('alertdialog');
    await expect.element(question.getByText("Members can't create bots")).toBeVisible();
    // Page and question each have a button of this name, so the search stays within the question.
    await use(question.getByRole('button', { name: 'Make public' }));
    // Shows that the change went through. dan, who has no invite, joins right after it.
    await expect.element(button('Make private')).toBeVisible();
    const join = () => dan.servers.join({ serverId, acceptRules: true });
    await join();
    const spam = await dan.messages.send({ channelId: idOf('general'), text: 'Cheap vans' });

    await goTo('People');
    await use(button('Pause'));
    await expect.element(page.getByText('Joins are paused')).toBeVisible();
    await use(button('Revoke all'));
    await expect.element(page.getByText('No live invite links.')).toBeVisible();
    const eve = createRpc({ baseUrl: (await backend.newPerson('eve')).address });
    // eve does just what dan did, but the joins are paused by now, so she is turned away.
    await expect(eve.servers.join({ serverId, acceptRules: true })).rejects.toThrow('just now');

    // With toOperator false the report lands on this server's own Reports page, where the next
    // step finds it.
    await bob.reports.message({ messageId: spam, reason: 'spam', toOperator: false });
    await goTo('Reports');
    // One press does two things, both checked below: dan can't write any more, and the report is
    // closed. The log has a row for each.
    await use(button('Time out 1 hour'));
    await expect.element(page.getByText('No open reports.')).toBeVisible();
    await expect(dan.messages.send({ channelId: idOf('general'), text: 'x' })).rejects.toThrow();

    await goTo('Audit log');
    // Before the press, or the call that makes the file would be missed.
    const file = nextFile();
    await use(button('Download CSV'));
    // The eighth column holds the text. Splitting at plain commas works because no field up to
    // there has one in these rows; trim keeps a last line end from counting as a row.
    const what = (await file())
      .trim()
      .split('\r\n')
      .map((row) => row.split(',')[7]);
    // Newest first, and complete: the emoji and the rules that were changed earlier leave no row.
    expect(what).toEqual([
      'what',
      'handled a report about dan: timed out',
      'timed out dan for 60 minutes',
      'revoked every invite link (1)',
      'paused joins for 1 hours',
      'made the server public',
      'gave bob the moderator role',
    ]);
    // The export is logged too, but after its rows were gathered: the file has 6, and this seventh
    // row stands only on the page.
    await expect.element(page.getByText(/^ann exported the log \(6 rows/)).toBeVisible();
  },
);

test('a message and a person are reported from their menus, and no word is lost on the way', async () => {
  const { backend, bob, serverId, idOf } = await openWorkspace({ channels: ['water'] });
  await bob.messages.send({ channelId: idOf('general'), text: 'Cheap vans' });
  await press(page.getByText('Cheap vans'), { button: 'right' });
  await press(item('Report'));
  const dialog = page.getByRole('dialog', { name: "Report bob's message" });
  const send = dialog.getByRole('button', { name: 'Send report' });
  // Without a reason there is nothing to send yet.
  await expect.element(send).toBeDisabled();
  await press(dialog.getByRole('combobox', { name: 'Reason' }));
  await press(page.getByRole('option', { name: 'Self-harm' }));
  await press(dialog.getByRole('textbox'));
  await type('Look at this');
  // Only the first sending is dropped, so the second press, with nothing typed again, can succeed.
  await backend.misbehave({ to: 'reports.message', how: 'drop', times: 1 });
  await press(send);
  await expect.element(notice(/Check your connection/)).toBeVisible();
  await expect.element(dialog.getByRole('textbox')).toHaveValue('Look at this');
  await press(send);
  await expect.element(dialog).not.toBeInTheDocument();
  const reports = () => rpc.reports.list({ serverId });
  // For arrays toMatchObject compares the length as well, so two presses must have left one
  // report.
  expect(await reports()).toMatchObject([{ reason: 'self_harm', note: 'Look at this' }]);
  // Once the report is sent, its text must not linger among the drafts.
  expect(draftsAt('settings:')).toEqual([]);

  openSettings('server-people');
  await expect.element(button('Revoke all')).toBeVisible();
  await press(button('Moderate bob'));
  await press(item('Report'));
  const about = page.getByRole('dialog', { name: 'Report bob' });
  // Ticking this changes who gets the report, and the dialog has to say so before it is sent.
  await press(about.getByRole('checkbox'));
  await expect.element(about.getByText(/people who run Plenora read it/)).toBeVisible();
  await press(about.getByRole('combobox', { name: 'Reason' }));
  await press(page.getByRole('option', { name: 'Self-harm' }));
  await press(about.getByRole('button', { name: 'Send report' }));
  await expect.element(about).not.toBeInTheDocument();
  // It may be about the moderators, who hear nothing of it.
  expect(await reports()).toHaveLength(1);
});

test('the people of a server show once the links above them do, and are not pushed down', async () => {
  const { backend } = await openWorkspace({ channels: ['water'] });
  // Held until behave() below, which keeps the links loading for as long as the test looks.
  await backend.misbehave({ to: 'invites.list', how: 'hold' });
  openSettings('server-people');
  await expect.element(page.getByRole('dialog').getByText('Loading…')).toBeVisible();
  // query() gives null where element() would throw. A row shown now would jump down as soon as the
  // links arrive.
  expect(button('Moderate bob').query()).toBeNull();

  await backend.behave();
  await expect.element(button('Moderate bob')).toBeVisible();
  // Asked without waiting: once bob's row is visible, the links must already be there.
  expect(button('Revoke all').query()).not.toBeNull();
});

test('a report closes also when its step was taken and only the answer got lost', async () => {
  const { backend, bob, serverId, idOf } = await openWorkspace({ channels: ['water'] });
  const messageId = await bob.messages.send({ channelId: idOf('general'), text: 'Cheap vans' });
  await rpc.reports.message({ messageId, reason: 'spam', toOperator: false });
  // Nobody has to look for what waits for them.
  await press(button('Rowing 1 open report'));
  await press(item('1 open report'));
  await expect.element(button('Reports 1 open report')).toBeVisible();
  // The message does get deleted, but the page hears only of a failure.
  await backend.misbehave({ to: 'messages.remove', how: 'drop', times: 1 });
  await press(button('Delete message'));
  await expect.element(notice(/Check your connection/)).toBeVisible();
  // After the failure the report has to stay open, or there would be no button to try again with.
  expect(await rpc.reports.list({ serverId })).toHaveLength(1);
  // The message is already gone by now. Deleting it again has to count as done, so that the report
  // closes.
  await press(button('Delete message'));
  await expect.element(page.getByText('No open reports.')).toBeVisible();
  // Nothing is left there to go on with.
  await expect.element(button('Reports')).toHaveFocus();
});

test('who gives a bot a role reads who could use it, as soon as that is known', async () => {
  const { backend, serverId, idOf } = await openWorkspace({ channels: ['water'] });
  await rpc.bots.command({ channelId: idOf('water'), text: '/bot sort our links' });
  const [bot] = await rpc.bots.list({ room: serverId });
  // Held back so that the question can be seen both before and after it knows who uses the bot.
  await backend.misbehave({ to: 'members.botAccess', how: 'hold', times: 1 });
  openSettings('server-people');
  await expect.element(button('Revoke all')).toBeVisible();
  // The second round finds Resume in the same menu, which shows that the pause took hold. Each
  // round waits until the menu has closed before the next one opens it.
  for (const choice of ['Pause', 'Resume']) {
    await press(button(`Manage ${bot?.name}`));
    await press(item(choice));
    await expect.element(item(choice)).not.toBeInTheDocument();
  }
  await press(button(`What ${bot?.name} can do`));
  const role = page.getByRole('switch', { name: 'Moderator' });
  await press(role);
  const question = page.getByRole('alertdialog', { name: `Make ${bot?.name} a moderator?` });
  await expect.element(question.getByText(/Checking who that is…$/)).toBeVisible();
  await backend.behave();
  // A locator that matches several elements is an error, so bob is also the only one listed.
  await expect.element(question.getByRole('listitem')).toHaveTextContent('bob');
  await press(question.getByRole('button', { name: 'Make moderator' }));
  await expect.element(role).toBeChecked();
  await press(button('Back to People'));
  await press(button('Message bob'));
  await expect.element(page.getByRole('textbox', { name: 'Message @bob' })).toHaveFocus();
  // Writing to bob leads out of the settings, which must not stay open over the conversation.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('rules that are being typed when the settings close are saved, but over nobody’s unseen', async () => {
  const { bob, serverId } = await openWorkspace({ channels: ['water'] });
  const { members = [] } = (await rpc.servers.get({ serverId })) ?? {};
  const memberId = members.find(({ name }) => name === 'bob')?.id ?? '';
  // bob has to be an admin here, as he writes rules of his own below.
  await rpc.members.setRole({ serverId, memberId, role: 'admin', on: true });
  const field = page.getByRole('textbox', { name: 'Rules' });
  const saved = async () => (await bob.servers.get({ serverId }))?.rules;
  openSettings('server');
  await press(field);
  await type('Wear a vest');
  // The field still has the focus, so closing has to save by itself what was typed.
  closeSettings();
  await expect.poll(saved).toBe('Wear a vest');

  openSettings('server');
  await press(field);
  // Puts the caret behind the saved text, so that typing adds to it: 'Wear a vest, always'.
  await pressKeys('Control+End');
  await type(', always');
  // Comes while the longer text is still unsaved in the open field, so the two now conflict.
  await bob.servers.setRules({ serverId, rules: 'Swim' });
  // Hides the imported notice for the rest of this test.
  const notice = page.getByText('Somebody has changed this since');
  await expect.element(notice).toBeVisible();
  // Unlike the first time, closing must not save: the typed text waits as a draft, and the rules
  // stay 'Swim'.
  closeSettings();
  await expect.element(field).not.toBeInTheDocument();
  openSettings('server');
  await expect.element(notice).toBeVisible();
  await expect.element(field).toHaveValue('Wear a vest, always');
  expect(await saved()).toBe('Swim');
  // The warning has been on screen by now, so leaving the field saves over bob's text.
  await press(field);
  await pressKeys('Tab');
  await expect.poll(saved).toBe('Wear a vest, always');
  closeSettings();

  // What is saved doesn't come back over what others write later.
  await bob.servers.setRules({ serverId, rules: 'Row' });
  // Waits until the page itself has heard of 'Row'; only then does an old draft in the field mean
  // a fault.
  await expect.poll(() => getPlace().server?.rules).toBe('Row');
  openSettings('server');
  await expect.element(field).toHaveValue('Row');
});

test('whoever looks at many members one by one comes back to where they were', async () => {
  const { backend, serverId } = await openWorkspace({ channels: ['water'] });
  await backend.growServer(serverId, { channels: 0, people: 300 });
  openSettings('server-people');
  await expect.element(button('Revoke all')).toBeVisible();
  // The list has to know that it stands lower now.
  await Promise.all(Array.from({ length: 40 }, () => rpc.invites.create({ serverId })));
  await expect.poll(() => page.getByText('0 used').elements().length).toBe(40);

  // What scrolls is the parent of the first section in the dialog.
  const panel = page.getByRole('dialog').element().querySelector('section')?.parentElement;
  const far = button('What person-200 can do');
  // A try that doesn't find the row scrolls 600 pixels further and returns 600, which makes poll
  // try again. Once the row is there the step is 0, and the scrolling ends with it.
  await expect
    .poll(() => {
      const step = far.query() ? 0 : 600;
      if (panel) panel.scrollTop += step;
      return step;
    })
    .toBe(0);
  await pressThere(far);
  const back = button('Back to People');
  await expect.element(back).toHaveFocus();
  await pressKeys('Enter');
  // Way back and way there have to agree: the same row gets the focus, not the top of the list.
  await expect.element(far).toHaveFocus();
  await expect.element(far).toBeInViewport();
});

test('whatever the search finds is there, for who owns a server and for who may do one thing', async () => {
  const { bob, ann } = await openWorkspace({ channels: ['water'] });
  const applies = ({ applies }: { applies?(place: Place): boolean }) =>
    applies?.(getPlace()) ?? true;
  // A section counts only if its page applies too. This is worked out anew on each call, as it
  // depends on the place that is open.
  const entries = () =>
    entriesOf('settingsSections').filter(({ entry }) => {
      const itsPage = entriesOf('settingsPages').find(({ name }) => name === entry.page);
      return itsPage && applies(itsPage.entry) && applies(entry);
    });
  // Opens the settings at each anchor that applies now and waits until an element carries it. The
  // poll message names page and anchor, as the loop would otherwise hide which one is absent.
  async function tryAll() {
    const tried: string[] = [];
    for (const { entry } of entries()) {
      for (const { anchor, applies } of entry.rows ?? []) {
        if (!(applies?.() ?? true)) continue;
        openSettings(entry.page, anchor);
        const row = () => document.querySelector(`[data-setting="${anchor}"]`);
        await expect.poll(row, { message: `${entry.page} ${anchor}` }).not.toBeNull();
        tried.push(anchor);
      }
    }
    closeSettings();
    return tried.length;
  }
  // With no entries the loops would pass without trying anything; the lower bound rules that out.
  expect(await tryAll()).toBeGreaterThan(25);

  // In bob's server ann is a plain member with one permission granted to her, so other rows apply
  // than in her own.
  const other = (await bob.servers.create({ name: 'Sailing' })).serverId;
  const code = await bob.invites.create({ serverId: other });
  await rpc.invites.join({ code });
  await bob.members.grantPermission({
    serverId: other,
    permission: 'can_manage_invites',
    subject: `user:${ann.id}`,
  });
  location.hash = `/channels/${other}`;
  // Which entries apply is read from the place, so the new server and its permission have to be
  // there first.
  await expect.poll(() => getPlace().server?.can).toContain('can_manage_invites');
  expect(await tryAll()).toBeGreaterThan(15);
});

test('older acts of the log come on request, and a filter begins anew', async () => {
  const { serverId } = await openWorkspace({ channels: ['water'] });
  const pause = (hours: number) => rpc.invites.pauseJoins({ serverId, hours });
  // Pauses for 1 hour and for 0 hours in turn. With the revoke after them that makes 71 acts, more
  // than the 50 of a first page.
  for (let act = 0; act < 70; act++) await pause(act % 2 ? 0 : 1);
  await rpc.invites.revoke({ serverId });
  openSettings('server-audit');
  const older = button('Load older');
  await pressThere(older);
  // The second page brings the remaining 21. That is less than a full page, so there is nothing
  // older to offer.
  await expect.element(older).not.toBeInTheDocument();
  // The log runs from new to old, so the last match is the oldest pause on the page.
  const first = page.getByText('paused joins for 1 hours').last();
  await pause(1);
  await expect.element(first).toBeInTheDocument();

  await press(page.getByRole('combobox', { name: 'Show' }));
  await press(page.getByRole('option', { name: 'Invites' }));
  await expect.element(page.getByText(/paused joins/)).not.toBeInTheDocument();
  await expect.element(page.getByText('revoked every invite link (1)')).toBeVisible();
  // A filter starts again from its own first page, and a single row doesn't fill that.
  await expect.element(older).not.toBeInTheDocument();
});

test.each([
  ['server-roles', 'members.permissions', 'Manage emoji'],
  ['server-people', 'invites.list', 'Revoke every link'],
  ['server-reports', 'reports.list', 'No open reports.'],
  ['server-audit', 'members.auditLog', 'Nothing here yet.'],
])('%s says that it can’t be loaded, and comes by itself', async (name, procedure, then) => {
  const { backend } = await openWorkspace({ channels: ['water'] });
  // Of the open server, some of it is known before its page opens.
  const { serverId } = await rpc.servers.create({ name: 'Sailing' });
  await rpc.invites.create({ serverId });
  // With no number of times given, the failure lasts until behave().
  await backend.misbehave({ to: procedure, how: { status: 503, code: 'BUSY' } });
  location.hash = `/channels/${serverId}`;
  // The settings show the open server, so they are opened only once the place has changed to the
  // new one.
  await expect.poll(() => getPlace().server?._id).toBe(serverId);
  openSettings(name);
  await expect.element(page.getByText(/^Couldn't load .* Plenora keeps trying\.$/)).toBeVisible();
  // Nothing is pressed or reopened after this: the page has to ask again without help.
  await backend.behave();
  await expect.element(page.getByText(then)).toBeVisible();
});

test('every page of a server has no fault that axe knows, wide and narrow', async () => {
  const { bob, serverId, idOf } = await openWorkspace({ channels: ['water'] });
  const messageId = await bob.messages.send({ channelId: idOf('general'), text: 'Cheap vans' });
  // This report and the pause below keep the Reports and People pages from being checked only in
  // their empty state.
  await rpc.reports.message({ messageId, reason: 'spam', toOperator: false });
  await rpc.invites.pauseJoins({ serverId, hours: null });
  for (const [width, theme] of [
    [1400, 'light'],
    [480, 'dark'],
  ] as const) {
    await page.viewport(width, 800);
    document.documentElement.style.colorScheme = theme;
    for (const name of [
      'server',
      'server-people',
      'server-roles',
      'server-emoji',
      'server-reports',
      'server-audit',
    ]) {
      openSettings(name);
      const dialog = page.getByRole('dialog');
      await expect.element(dialog).toBeVisible();
      // Otherwise axe might check the loading line in place of the page.
      await expect.element(page.getByText('Loading…')).not.toBeInTheDocument();
      expect(await faults(dialog.element(), RULES), `${name} at ${width}`).toEqual([]);
      const panel = dialog.element().querySelector('section')?.parentElement;
      // Equal widths mean that nothing sticks out sideways, which at 480 pixels is easily broken.
      expect(panel?.scrollWidth, `${name} at ${width}`).toBe(panel?.clientWidth);
    }
    openSettings('server');
    await press(button('Make public'));
    await expect.element(page.getByRole('alertdialog')).toBeVisible();
    // Checked without RULES, since that exception is meant for the buttons of rows.
    expect(await faults(page.getByRole('alertdialog').element())).toEqual([]);
    // The next round opens pages again, so the question must not be left standing.
    await pressKeys('Escape');
    await expect.element(page.getByRole('alertdialog')).not.toBeInTheDocument();
  }
  // The style sits on the document itself, outside what the tests render, so it is taken back by
  // hand.
  document.documentElement.style.colorScheme = '';
});
