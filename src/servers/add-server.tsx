/*
 * A dialog makes a server or joins one by invite, and success leads straight into that server. A
 * typed code goes into state, which switches on the preview query, and the server's name from that
 * preview is handed to the join gate. Both ways end in enter, whose boolean tells the dialog how
 * it went.
 */
import { useState } from 'react';
import { shownName } from '#backend/records/person.ts';
import { useJoinGate } from '#src/join/use-join-gate.tsx';
import { attempt } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { enterServer, makeServer } from '#src/servers/enter-server.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { offer } from '#src/workspace/features.ts';
import { usePlace } from '#src/workspace/place.ts';
import { AddServerDialog } from '#storybook/src/components/app/servers/add-server-dialog.tsx';

function AddServer({ onClose }: { onClose: () => void }) {
  const [code, setCode] = useState<string>();
  // The query stays off until a code is set, so the fallback only satisfies the argument's type.
  const { data: invite } = useQuery(
    'invites.preview',
    { code: code ?? '' },
    { enabled: code !== undefined },
  );
  const name = usePlace(({ me }) => me && shownName(me));
  const gate = useJoinGate(invite?.name);

  /** Tells whether the person is in. */
  async function enter(serverId: string | undefined) {
    // A failed attempt arrives as undefined, so no place is opened and the dialog gets false.
    if (serverId !== undefined) await enterServer(serverId);
    return serverId !== undefined;
  }

  return (
    <>
      <AddServerDialog
        defaultName={`${name}'s server`}
        onCreate={async (wanted) =>
          enter(await attempt(makeServer(wanted), "Couldn't create the server."))
        }
        onJoin={async (typed) => {
          // The gate gets a function and not a started request, so it can choose when to send it
          // and whether to pass acceptRules.
          const join = (acceptRules?: true) => rpc.invites.join({ code: typed, acceptRules });
          return enter((await attempt(gate.run(join), "Couldn't join the server."))?.serverId);
        }}
        onCode={setCode}
        invite={code === undefined ? undefined : invite}
        onFind={() => {
          onClose();
          offer('findServer')?.();
        }}
        onClose={onClose}
      />
      {gate.element}
    </>
  );
}

export const addServer = () => openDialog(AddServer);
