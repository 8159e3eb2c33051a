/** Telling a server's moderators, or whoever runs the service, about a message or a person. */

import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { saying } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { openDialog } from '#src/workspace/dialogs.tsx';
import { getPlace } from '#src/workspace/place.ts';
import {
  ReportDialog,
  type ReportInput,
} from '#storybook/src/components/app/servers/report-dialog.tsx';

type ReportProps = {
  /** The id of the message, or of the person in the server. */
  about: string;
  subject: string;
  serverName: string | undefined;
  send: (report: ReportInput) => Promise<unknown>;
  onClose: () => void;
};

const Report = ({ about, send, ...props }: ReportProps) => (
  <KeptTexts of={about}>
    <ReportDialog {...props} onSend={(report) => saying(send(report), 'Something went wrong.')} />
  </KeptTexts>
);

export function reportPerson({ id: memberId, name }: { id: string; name: string }) {
  const { server } = getPlace();
  if (!server) return;
  const { _id: serverId, name: serverName } = server;
  openDialog(Report, {
    about: `${serverId}:${memberId}`,
    subject: name,
    serverName,
    send: (report) => rpc.reports.person({ serverId, memberId, ...report }),
  });
}

/** `name` is that of its author. */
export function reportMessage({ id: messageId, name }: { id: string; name: string }) {
  openDialog(Report, {
    about: messageId,
    subject: `${name}'s message`,
    serverName: getPlace().server?.name,
    send: (report) => rpc.reports.message({ messageId, ...report }),
  });
}
