/** Telling a server's moderators, or whoever runs the service, about a message or a person. */

import type { ServerRecord } from '#backend/records/server.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { getPlace, usePlace } from '#src/workspace/place.ts';
import {
  ReportDialog,
  type ReportInput,
} from '#storybook/src/components/app/servers/report-dialog.tsx';

type ReportProps = {
  /** The id of the message, or of the person in the server. */
  about: string;
  subject: string;
  personId: string;
  server: Pick<ServerRecord, '_id' | 'name'> | undefined;
  send: (report: ReportInput) => Promise<unknown>;
  onClose: () => void;
};

function Report({ about, personId, server, send, ...props }: ReportProps) {
  // Nobody in a server deals with what is said about its owner.
  const isOwner = usePlace(({ servers }) =>
    servers?.some(({ _id, owner_id }) => _id === server?._id && owner_id === personId),
  );
  return (
    <KeptTexts of={about}>
      {/* Only who deals with it learns of it. */}
      <div data-agent-secret="" className="contents">
        <ReportDialog
          {...props}
          serverName={isOwner ? undefined : server?.name}
          onSend={(report) => saying(send(report), 'Something went wrong.')}
        />
      </div>
    </KeptTexts>
  );
}

export function reportPerson({ id: memberId, name }: { id: string; name: string }) {
  const { server } = getPlace();
  if (!server) return;
  const { _id: serverId } = server;
  openDialog(Report, {
    about: `${serverId}:${memberId}`,
    subject: name,
    personId: memberId,
    server,
    send: (report) => rpc.reports.person({ serverId, memberId, ...report }),
  });
}

type Message = { id: string; authorId: string; name: string; room: string };

export function reportMessage({ id: messageId, authorId, name, room }: Message) {
  openDialog(Report, {
    about: messageId,
    subject: `${name}'s message`,
    personId: authorId,
    // Beside the open server may stand the chat of a bot.
    server: getPlace().servers?.find(({ _id }) => _id === room),
    send: (report) => rpc.reports.message({ messageId, ...report }),
  });
}
