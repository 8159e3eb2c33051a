/*
 * Keeps the state of each connector row by name and wraps the actions, so that a failure becomes
 * text in its row. Connecting may leave somebody to sign in in the browser; then a chain of timers
 * refreshes the list until the connector is ready, has failed, is gone or the tries run out. The
 * waits map holds the current timer for each name, and that entry decides whether a finished
 * refresh still counts.
 */
import { useEffect, useRef, useState } from 'react';
import {
  type ConnectorActions,
  messageOf,
  type OAuthClient,
} from '#storybook/src/components/app/project-connectors/connector-actions.ts';

/** Somebody signs in within three minutes, or begins anew. */
const WAIT_MS = 2_500;
/**
 * 72 tries of 2,500 ms make 180 seconds, not counting the time the refreshes take.
 */
const WAIT_TRIES = 72;

export type ConnectorRowState = {
  readonly busy: '' | 'connect' | 'check' | 'other';
  /** For somebody to finish in the browser. */
  readonly waiting: boolean;
  readonly error: string;
};

export const IDLE: ConnectorRowState = { busy: '', waiting: false, error: '' };

/** What goes on with each connector, by its name, for as long as the list is there. */
export function useConnectorRows(actions: ConnectorActions) {
  const [states, setStates] = useState<Readonly<Record<string, ConnectorRowState>>>({});
  const waits = useRef(new Map<string, ReturnType<typeof setTimeout>>()).current;
  /** What somebody has typed for a sign-in that hasn't begun yet. */
  const clients = useRef(new Map<string, OAuthClient>()).current;
  // A wait outlasts many renders, so its timers read the actions from here instead of the ones
  // they began with.
  const newest = useRef(actions);
  newest.current = actions;
  useEffect(
    () => () => {
      for (const timer of waits.values()) clearTimeout(timer);
      waits.clear();
    },
    [waits],
  );

  // Starts from the latest state, so changes made in quick succession, as in wait, build on each
  // other.
  const change = (name: string, news: Partial<ConnectorRowState>) =>
    setStates((now) => ({ ...now, [name]: { ...IDLE, ...now[name], ...news } }));

  function cancelWait(name: string) {
    clearTimeout(waits.get(name));
    waits.delete(name);
    change(name, { waiting: false });
  }

  function wait(name: string) {
    cancelWait(name);
    change(name, { waiting: true });
    let tries = 0;
    const soon = () => {
      const timer = setTimeout(async () => {
        tries++;
        // A refresh that fails counts as an empty list: no status is found, and the wait ends.
        const items = await newest.current.onRefresh().catch(() => []);
        // It was canceled, begun anew, or the list is gone.
        if (waits.get(name) !== timer) return;
        const status = items.find((item) => item.name === name)?.status;
        const isOver = !status || status === 'ready' || status === 'failed';
        if (isOver || tries >= WAIT_TRIES) cancelWait(name);
        else soon();
      }, WAIT_MS);
      waits.set(name, timer);
    };
    soon();
  }

  async function run(
    name: string,
    busy: ConnectorRowState['busy'],
    act: () => Promise<unknown>,
  ): Promise<unknown> {
    change(name, { busy, error: '' });
    try {
      const result = await act();
      change(name, { busy: '' });
      return result;
    } catch (failure) {
      change(name, { busy: '', error: messageOf(failure) });
      return false;
    }
  }

  return {
    stateOf: (name: string) => states[name] ?? IDLE,
    cancelWait,
    async connect(name: string, client = clients.get(name)) {
      if (client) clients.set(name, client);
      const needsBrowser = await run(name, 'connect', () => actions.onConnect(name, client));
      // False means the action failed, with its error already in the row, or no sign-in is needed.
      // After a failure the typed client stays in the map, so connecting again without one uses
      // it.
      if (needsBrowser === false) return;
      clients.delete(name);
      wait(name);
    },
    check: (name: string) => run(name, 'check', () => actions.onCheck(name)),
    disconnect: (name: string) => run(name, 'other', () => actions.onDisconnect(name)),
    remove: (name: string) => run(name, 'other', () => actions.onRemove(name)),
  };
}
