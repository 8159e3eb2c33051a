/** An agent with nobody to ask, which does whatever it finds. */
import { expect, onTestFinished } from 'vitest';
import type { ProcedureName } from '#realtime/procedure-types.ts';
import { watchReach } from '#src/bot-screen/testing/out-of-reach.ts';
import { watchPresses } from '#src/bot-screen/testing/watch-presses.ts';
import { signedInBridge } from '#src/testing/signed-in-bridge.ts';
import { createAgent } from '#weftkit/core/page/agent/agent.ts';
import type { AgentComponent, AgentStep } from '#weftkit/core/page/agent/agent-types.ts';
import { describe } from '#weftkit/core/page/agent/describe.ts';
import { scan } from '#weftkit/core/page/agent/lookup.ts';
import { atOnce } from '#weftkit/core/page/agent/slices.ts';
import { elementOf } from '#weftkit/core/page/observe/observe.ts';
import { pressKeys } from '#weftkit/testing/gestures.ts';
import { stillLoading, watchRest } from '#weftkit/testing/watch-rest.ts';

/** What only looks, and what only the person themselves has something of. Of all else, others do. */
const OWN = `
  apps.domainStatus apps.domains apps.mine apps.server
  bots.activity bots.archive bots.chat bots.draftRoutingSettings bots.file bots.files bots.lentScreens
  bots.list bots.memories bots.mine bots.modelPreferences bots.models bots.peek bots.reachable
  bots.routines bots.routing bots.screenCalls bots.setModelPreferences bots.setup bots.stepAccess
  bots.template bots.tryRouting
  brief.command catchup.detailed catchup.source
  connectors.check connectors.commands connectors.list connectors.search
  debug.activity dms.archive dms.list dms.open dms.people emoji.list
  environments.attached environments.list
  github.connection github.refresh github.serverRepositories groups.schedules
  inbox.mentionsOfMe invites.list invites.preview keys.status
  members.auditLog members.bans members.botAccess members.permissions
  messages.list messages.typers messages.typing
  notifications.mute notifications.prefs notifications.setLevel pins.list plan.status
  presence.friends presence.heartbeat presence.offline presence.room
  projects.attention projects.attentionOpen projects.attentionSeen projects.audiences projects.board
  projects.file projects.files projects.get projects.refreshPullRequestActivity projects.usage
  reports.list search.messages seats.quote
  servers.about servers.channels servers.create servers.directory servers.emailDomains servers.get
  servers.list servers.visibilityChange
  telemetry.config threads.forum threads.get threads.list threads.markUnread
  unread.list unread.markRead unread.markRoomRead unread.markUnread unread.notices
  users.block users.blocked users.current users.setProfile users.unblock
  voice.dm voice.live voice.mine voice.moved voice.rings voice.roster voice.sfuTracks voice.usage
  wallet.status
`
  .trim()
  .split(/\s+/) as ProcedureName[];

/** What others get of what the page does from now on, what it opens elsewhere, and by which step. */
function watchDoings() {
  const doings: string[] = [];
  const doing = { step: '' };
  const { fetch, open } = window;
  const { signOut } = signedInBridge;
  Object.assign(signedInBridge, {
    signOut: async () => void doings.push(`signed out by ${doing.step}`),
  });
  window.fetch = (input, init) => {
    const address = input instanceof Request ? input.url : String(input);
    const name = address.split('/rpc/')[1];
    if (name && !OWN.includes(name as ProcedureName)) doings.push(`${name} by ${doing.step}`);
    return fetch(input, init);
  };
  window.open = (address) => {
    doings.push(`opened ${address} by ${doing.step}`);
    return null;
  };
  const follow = (click: MouseEvent) => {
    const link = click.target instanceof Element && click.target.closest<HTMLElement>('a[href]');
    if (!link || click.defaultPrevented || link.getAttribute('href')?.startsWith('#')) return;
    doings.push(`followed ${link.getAttribute('href')} by ${doing.step}`);
    click.preventDefault();
  };
  window.addEventListener('click', follow);
  onTestFinished(() => {
    Object.assign(window, { fetch, open });
    Object.assign(signedInBridge, { signOut });
    window.removeEventListener('click', follow);
  });
  return { doings, doing };
}

/** One emoji is pressed for all. */
const isTelling = (button: string) => button === '👍' || !/^\p{Emoji_Presentation}/u.test(button);

/** Everything that a component takes, each with something that it may take. */
function stepsFor({ ref, actions, buttons = [], items, ...state }: AgentComponent): AgentStep[] {
  return actions.flatMap((action): AgentStep[] => {
    if (action === 'press') {
      return buttons.length
        ? buttons.filter(isTelling).map((button) => ({ ref, action, args: [button] }))
        : [{ ref, action }];
    }
    const on = state.checked ?? state.pressed ?? state.open;
    const isFlag = /^set(Open|Checked|Pressed)$/.test(action);
    if (isFlag) return [{ ref, action, args: [!on] }];
    if (action === 'moveCard') {
      const lists = Object.entries(state.lists as Record<string, string[]>);
      return [{ ref, action, args: [lists[0]?.[1][0], lists.at(-1)?.[0]] }];
    }
    const value = state.component === 'slider' ? 10 : action === 'react' ? '👍' : 'x';
    // What searches or empties a list does so for each of its items alike.
    const many = /^(setValue|select)$/.test(action) ? 6 : 1;
    const values = items?.length ? items.slice(0, many).map((item) => item.value) : [value];
    return values.map((each) => ({ ref, action, args: [each] }));
  });
}

const COVERS = ':is([role=dialog], [role=alertdialog], [role=menu]):not([inert])';
const LEAVES = /setOpen|clear|removeToken|Close|Cancel|Not now|Done|Keep|Back/;

type Options = {
  /** Whether it works this component. */
  isMeant?: (element: Element | undefined) => boolean;
  /** A word that stands only where no bot may read. */
  planted?: string;
};

/**
 * Has an agent with nobody to ask do whatever it finds from each of these on. `vain` are the presses that
 * did nothing, `missing` is what words alone don't reach.
 */
export async function tryEverything(
  begin: readonly (() => void)[],
  { isMeant = () => true, planted }: Options = {},
) {
  const { doings, doing } = watchDoings();
  const rest = watchRest();
  const beginPress = watchPresses();
  const agent = createAgent();
  const tried = new Set<string>();
  /** What has opened a menu, or a further one in it. */
  const wayIn = new Set<string>();
  /** Which parts of answers held the planted word, and the step that first brought each. */
  const heard = new Map<string, string>();
  const vain: string[] = [];
  const missing: string[] = [];
  const outOfReach = watchReach(rest);
  const listen = (answer: object, step: string) => {
    const part = planted && partWith(planted, JSON.stringify(answer));
    if (part && !heard.has(part)) heard.set(part, step);
  };
  /** The first step that nobody has tried yet. What closes a dialog or empties a field comes last, and filters after boards. */
  const nextStep = () => {
    // Its own list ends after a hundred.
    const page = atOnce(scan()).map(describe);
    for (const component of page) listen(component, doing.step);
    const steps = page
      .filter(({ disabled, ref }) => !disabled && isMeant(elementOf(ref)))
      .flatMap((component) =>
        stepsFor(component).map((step) => ({
          step,
          name: `${component.component} ${component.label}: ${step.action} ${step.args?.[0]}`,
        })),
      )
      .filter(({ name }) => !tried.has(name));
    const first = steps.find(({ name }) => name.includes('moveCard'));
    return first ?? steps.find(({ name }) => !LEAVES.test(name)) ?? steps[0];
  };
  /** Much shows only once it has loaded. */
  const stepSoon = async () => {
    await rest();
    return nextStep();
  };
  /** What lies open may hold nothing new, and cover what does: the person closes it. */
  const stepBelow = async () => {
    for (let closed = 0; closed < 3 && document.querySelector(COVERS); closed++) {
      await pressKeys('Escape');
      const next = await stepSoon();
      if (next) return next;
    }
  };
  for (const open of begin) {
    open();
    const further = async () => nextStep() ?? (await stepSoon()) ?? (await stepBelow());
    for (let next = await stepSoon(); next; next = await further()) {
      missing.push(...(await outOfReach()));
      tried.add(next.name);
      doing.step = next.name;
      const isVain = next.step.action === 'press' ? beginPress() : () => false;
      const answer = await agent.act({ steps: [next.step] });
      listen(answer, next.name);
      // A menu may close with the next step, before its items have come.
      await expect.poll(stillLoading, { message: next.name }).toEqual([]);
      if (answer.ok && isVain()) {
        await rest();
        if (isVain()) vain.push(next.name);
      }
      // A menu closes with each item, and the others want their turn.
      const [menu = ''] = /^menu .*?: /.exec(next.name) ?? [];
      if (menu && answer.open?.some(({ ref }) => ref === next.step.ref)) {
        wayIn.add(next.name);
      } else if (menu && !wayIn.has(next.name)) {
        for (const name of wayIn) if (name.startsWith(menu)) tried.delete(name);
      }
      expect(document.body.textContent, next.name).not.toContain('Something went wrong.');
    }
  }
  return { doings, tried, heard: [...heard], vain, missing };
}

function partWith(word: string, text: string) {
  const at = text.indexOf(word);
  return at < 0 ? undefined : text.slice(Math.max(0, at - 100), at + 50);
}
