/*
 * Runs two programs against one local backend and checks by sound that voice moderation takes
 * effect. Each program starts with a pitch of its own, so either side can measure how loud the
 * other's tone arrives. A third person, made in the backend, owns the server, adds a second voice
 * channel and gives the moderator her role. The test then goes through the menu step by step, and
 * each step starts from the state that the one before it left.
 */
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { type LocalBackend, startBackend } from '#backend/local/start-backend.ts';
import { createPerson } from '#e2e/plenora.ts';
import { openEar, voiceFlags } from '#e2e/voice.ts';
import { createRpc } from '#realtime/rpc.ts';

/** In dB: what a beep arrives with, and what is left of one that doesn't. */
const HEARD = -60;
/**
 * The 30 dB between the two belong to neither: at -75 both checks fail, and a poll goes on until
 * the level has settled on one side.
 */
const SILENT = -90;

/** Somebody new, and in their program. */
async function start(backend: LocalBackend, pitch: number) {
  // Taken before the program starts, because the new account is recognised as the one whose id
  // wasn't there yet. Starts must therefore follow one another: of two at once, either could pick
  // up the other's account.
  const known = new Set(backend.tables.accounts.keys());
  const program = createPerson(backend.address);
  const { page } = await program.start(...voiceFlags(program.home, pitch));
  await page.getByRole('main').waitFor();
  const account = backend.tables.accounts.find(({ _id }) => !known.has(_id));
  if (!account) throw new Error('Nobody has come');
  return { page, ...(await openEar(page)), id: account._id, name: account.name };
}

/** Somebody who may do all in the server that everybody is in. */
function createKeeper({ tables, newPerson }: LocalBackend) {
  const keeper = newPerson('keeper');
  const server = tables.servers.find(({ for_everybody }) => for_everybody);
  if (!server) throw new Error('There is no such server');
  // This only changes somebody who is already among the members, so the keeper has to exist before
  // the list is read.
  const members = server.members.map((member) =>
    member.person_id === keeper.id ? { ...member, role: 'owner' as const } : member,
  );
  tables.servers.patch(server._id, { members });
  return { serverId: server._id, rpc: createRpc({ baseUrl: keeper.address }) };
}

const join = (page: Page, channel: string) =>
  page.getByRole('button', { name: channel, exact: true }).first().click();

test('who moderates mutes, deafens, moves and disconnects others by a menu', async () => {
  const backend = await startBackend({ test: true });
  onTestFinished(backend.close);
  const { serverId, rpc } = createKeeper(backend);
  await rpc.channels.create({ serverId, name: 'Yard', type: 'voice' });
  // These awaits run one after the other, as start needs it.
  const [ben, ann] = [await start(backend, 880), await start(backend, 440)];
  await rpc.members.setRole({ serverId, memberId: ann.id, role: 'admin', on: true });
  await join(ann.page, 'Workbench');
  await join(ben.page, 'Workbench');
  const isHeard = () => expect.poll(() => ann.hear(880)).toBeGreaterThan(HEARD);
  const isSilent = () => expect.poll(() => ann.hear(880)).toBeLessThan(SILENT);
  await isHeard();

  const menu = ann.page.getByRole('menu').first();
  async function openMenu() {
    // Closes a menu that is still open, so that the right click reaches the list beneath.
    await ann.page.keyboard.press('Escape');
    const people = ann.page.getByRole('list', { name: 'In Workbench' }).getByRole('listitem');
    await people.filter({ hasText: ben.name }).click({ button: 'right' });
  }
  const told = (text: string) => ben.page.getByText(text).first().waitFor();

  await openMenu();
  await menu.getByRole('menuitemcheckbox', { name: 'Server mute' }).click();
  await told('The server owner muted you');
  await isSilent();
  await menu.getByRole('menuitemcheckbox', { name: 'Server mute' }).click();
  await isHeard();
  await menu.getByRole('menuitemcheckbox', { name: 'Server deafen' }).click();
  await told('The server owner deafened you');
  await isSilent();
  // Deafening works both ways: Ben isn't heard, and Ann's 440 doesn't reach him either.
  await expect.poll(() => ben.hear(440)).toBeLessThan(SILENT);
  await menu.getByRole('menuitemcheckbox', { name: 'Server deafen' }).click();
  await isHeard();

  await menu.getByRole('menuitem', { name: 'Move to' }).click();
  await ann.page.getByRole('menuitem', { name: 'Yard' }).waitFor();
  // Ben is in Workbench already, so it isn't offered as a place to move to.
  expect(await ann.page.getByRole('menuitem', { name: 'Workbench' }).count()).toBe(0);
  await ann.page.getByRole('menuitem', { name: 'Yard' }).click();
  await told('The server owner moved you to Yard');
  await isSilent();
  // Ben has to be heard again first, or the silence after disconnecting him would prove nothing.
  await join(ben.page, 'Workbench');
  await isHeard();
  await openMenu();
  await menu.getByRole('menuitem', { name: 'Disconnect' }).click();
  await told('You were disconnected from voice');
  await isSilent();
});
