import type { DesktopCommand } from '#app/desktop-command.ts';
import { rpc, tell } from '#app/runtime/client.ts';
import type { Release } from '#src/lib/releases.ts';

export type Commands = ReturnType<typeof createCommands>;

/** Passes the shell's commands on, and keeps its link until somebody is there to open it. */
export function createCommands() {
  const listeners = new Set<{ hear(command: DesktopCommand): void }>();
  let link: string | null = null;

  function send(command: DesktopCommand) {
    for (const { hear } of [...listeners]) hear(command);
  }

  function handOver() {
    if (link === null || !listeners.size) return;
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
      const listener = { hear };
      listeners.add(listener);
      handOver();
      return () => {
        listeners.delete(listener);
      };
    },
  };
}
