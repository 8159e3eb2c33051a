import { useRef, useState } from 'react';
import type { BotFile } from '#backend/records/bot.ts';
import { rpc } from '#src/lib/backend/link.ts';

/** The files of a bot, as they were when somebody asked last. */
export function useFiles(botId: string) {
  const [state, setState] = useState<{ files?: BotFile[]; failed?: boolean }>({});
  const asks = useRef(0);

  async function load() {
    const ask = ++asks.current;
    setState({});
    const answer = await rpc.bots.files({ key: botId }).then(
      (files) => ({ files }),
      () => ({ failed: true }),
    );
    if (ask === asks.current) setState(answer);
  }
  return { ...state, load: () => void load() };
}
