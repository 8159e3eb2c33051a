import type { DesktopCommand } from '#app/desktop-command.ts';
import { rpc, tell } from '#app/runtime/client.ts';
import type { Release } from '#common/releases.ts';
import { createWatchers } from '#common/watchers.ts';

export type Commands = ReturnType<typeof createCommands>;

/**
 * Passes the shell's commands and its link on to the client. The client is drawn later than the
 * shell begins to speak, so both are kept until somebody listens.
 */
export function createCommands() {
  const listeners = createWatchers<DesktopCommand>();
  const early: DesktopCommand[] = [];
  let link: string | null = null;

  function send(command: DesktopCommand) {
    if (!listeners.size()) early.push(command);
    listeners.notify(command);
  }

  function handOver() {
    if (!listeners.size()) return;
    for (const command of early.splice(0)) send(command);
    if (link === null) return;
    const path = link;
    link = null;
    send({ type: 'navigate', path });
    tell(rpc.shell.opened(path));
  }

  return {
    send,
    setLink(next: string | null) {
      link = next;
      handOver();
    },
    listen(hear: (command: DesktopCommand) => void): Release {
      const release = listeners.add(hear);
      handOver();
      return release;
    },
  };
}
