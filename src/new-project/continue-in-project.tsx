/** Hands a chat over to a project, from the menus of channels and conversations. */

import type { ChannelRecord } from '#backend/records/channel.ts';
import type { DmRecord } from '#backend/records/dm.ts';
import { shownName } from '#backend/records/person.ts';
import { handOverText } from '#common/texts/hand-over.ts';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { type ChatSource, sourceOf } from '#src/new-project/chat-source.ts';
import { startProject } from '#src/new-project/new-project.tsx';
import { openPlace, wantPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { can, mayHandOver, type OpenChannel } from '#src/workspace/place-store.ts';
import {
  ContinueInProjectItems,
  type ProjectOption,
} from '#storybook/src/components/app/project/continue-in-project-items.tsx';
import { DropdownMenuSeparator } from '#storybook/src/components/ui/dropdown-menu.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

const MINUTE_MS = 60_000;

export const ContinueConversation = ({ dm: { id, user } }: { dm: DmRecord }) => (
  <ContinueChannel channel={{ _id: id, name: shownName(user), type: 'text' }} />
);

type ContinueChannelProps = {
  channel: Pick<ChannelRecord | OpenChannel, '_id' | 'name' | 'type' | 'bot_project'>;
};

export function ContinueChannel({ channel }: ContinueChannelProps) {
  const source = usePlace((place) =>
    mayHandOver(place, channel) ? sourceOf(place, channel) : undefined,
  );
  return (
    source && (
      <>
        <DropdownMenuSeparator />
        <ContinueInProject source={source} />
      </>
    )
  );
}

function ContinueInProject({ source }: { source: ChatSource }) {
  const { data, error, refetch } = useQuery('servers.channels');
  const mayMake = usePlace((place) =>
    source.server ? can(place, 'can_create_projects') : !!place.servers?.length,
  );
  const projects = data
    ?.filter(({ _id, bot_project, bot_archived, bot_cards }) => {
      return bot_project && !bot_archived && !bot_cards && _id !== source.channelId;
    })
    .map(({ _id: id, name, server_name: server, server_id }) => ({ id, name, server, server_id }));

  async function handTo({ id, name }: ProjectOption) {
    const project = projects?.find((each) => each.id === id);
    if (!project) return;
    // Two presses shortly after each other hand it over once.
    const minute = Math.floor(Date.now() / MINUTE_MS);
    const key = `continue:${source.channelId}:${id}:${minute}`;
    const isWanted = wantPlace();
    try {
      await rpc.messages.send({ channelId: id, text: handOverText(source), key });
    } catch (failure) {
      toast.error(`Couldn’t send to ${name}. ${sayError(failure)}`);
      return;
    }
    if (isWanted()) openPlace({ room: project.server_id, channelId: id });
  }

  return (
    <ContinueInProjectItems
      projects={projects ?? (error ? null : undefined)}
      here={source.server?.name}
      onNew={mayMake ? () => startProject(source) : undefined}
      onPick={(project) => void handTo(project)}
      onRetry={() => void refetch()}
    />
  );
}
