/** The page of a server's cards: the tickets of all its projects, and those of none. */
import { LayoutGrid } from 'lucide-react';
import type { ReactNode } from 'react';
import type { CardGroup } from '#backend/records/project.ts';
import { channelLink, threadIn } from '#common/texts/chat-dialect/channel-link.ts';
import { KeptTexts } from '#src/drafts/kept-texts.tsx';
import { rpc } from '#src/lib/backend/link.ts';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { useBoard } from '#src/projects/cards/use-board.ts';
import { changeTogether } from '#src/projects/changes/change-together.ts';
import { makeTicket } from '#src/projects/changes/changes.ts';
import { openProject } from '#src/projects/where/place-in-project.ts';
import { openTicket } from '#src/projects/where/where.ts';
import { entryOf } from '#src/workspace/features.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { openPlace } from '#src/workspace/open-place.ts';
import { usePlace } from '#src/workspace/place.ts';
import { CARDS, can, readRoute } from '#src/workspace/place-store.ts';
import {
  PaneHeader,
  PaneHeaderIcon,
  PaneHeaderTitle,
} from '#storybook/src/components/app/frame/pane-header.tsx';
import { ProjectBoard } from '#storybook/src/components/app/project/board/project-board.tsx';
import type { BoardCard } from '#storybook/src/lib/project-work/board-cards.ts';
import { projectStatus } from '#storybook/src/lib/project-work/status.ts';
import { isTicketStatus } from '#storybook/src/lib/tickets/ticket-status.ts';

/**
 * The board shows only while the place's channel is CARDS and its server is known. In any other
 * case the selector gives undefined and `otherwise` is drawn, so the hooks of ServerCards never
 * run without a server id.
 */
export function CardsScreen({ otherwise }: { otherwise: ReactNode }) {
  const serverId = usePlace(({ cid, server }) => (cid === CARDS ? server?._id : undefined));
  return serverId === undefined ? otherwise : <ServerCards serverId={serverId} />;
}

/** What the buttons of its header take it for. */
const PLACE = { _id: CARDS, name: 'Cards', type: 'text', topic: '' } as const;

/**
 * Without the right `can_ask_bots`, `onMove` and `onMake` are handed over as undefined, while
 * threads and projects can still be opened. Cards made here go by the same `groups` that the board
 * draws.
 */
function ServerCards({ serverId }: { serverId: string }) {
  const { groups, failed, refetch } = useBoard(serverId);
  useKeepTrying(failed, refetch);
  const { leading, trailing } = useHeaderSlots();
  const works = usePlace((place) => can(place, 'can_ask_bots'));
  const Inbox = entryOf('channelHeader', 'inbox');
  return (
    <>
      <PaneHeader>
        {leading}
        <PaneHeaderIcon>
          <LayoutGrid />
        </PaneHeaderIcon>
        <PaneHeaderTitle className="flex-1">Cards</PaneHeaderTitle>
        {Inbox && <Inbox channel={{ ...PLACE, server_id: serverId }} />}
        {trailing}
      </PaneHeader>
      <KeptTexts of={serverId}>
        <ProjectBoard
          groups={groups}
          failed={failed}
          onRetry={() => void refetch()}
          onMove={works ? moveCards : undefined}
          onMake={
            works ? (project, title) => makeCard(serverId, groups, project, title) : undefined
          }
          onAssignThread={(group, threadId, recordId) =>
            rpc.projects.threadCard({ groupId: group.groupId, threadId, recordId })
          }
          onOpenThread={(_, { chat }) => followLink(chat.url)}
          onOpenProject={({ groupId }, { id }) =>
            openProject({ room: serverId, groupId }, (where) => openTicket(where, id))
          }
        />
      </KeptTexts>
    </>
  );
}

/** Answers with what went wrong, in words for the person. */
async function moveCards(cards: readonly BoardCard[], status: string): Promise<string | undefined> {
  // The column comes as a plain string, so this also narrows it to a status that a ticket can be
  // given. Each way out of here is an answer in words and not a throw.
  if (!isTicketStatus(status)) return 'Cards can’t move to that column.';
  // Cards of several projects may be moved at once, each with its own right. Of five cards with
  // three editable, those three are moved and the answer still says that the others were refused;
  // with none editable, nothing is sent.
  const allowed = cards.filter(({ group }) => group.canEdit);
  const refused = allowed.length < cards.length ? 'You can’t change cards in this project.' : '';
  if (!allowed.length) return refused;
  const label = projectStatus(status);
  const failed = await changeTogether(
    allowed.map(({ group, ticket }) => ({ groupId: group.groupId, ticket })),
    { status },
    (count) => (count === 1 ? `Moved to ${label}` : `${count} cards moved to ${label}`),
  );
  // A failed save tells more than the refusal, so its message goes first, and of several only the
  // last is told. An empty `refused` becomes undefined, which stands for success.
  return failed.at(-1)?.error.message ?? (refused || undefined);
}

async function makeCard(
  serverId: string,
  groups: readonly CardGroup[] | undefined,
  project: CardGroup | undefined,
  title: string,
) {
  // A card made outside a project goes to the loose group. When the board hasn't loaded yet, or
  // its answer holds no such group, the backend is asked for the group first, since a ticket can't
  // be saved without a `groupId`.
  const home = project ?? groups?.find(({ loose }) => loose);
  const { groupId } = home ?? (await rpc.projects.serverCards({ serverId }));
  return makeTicket({ groupId, title, detail: '', status: 'open' });
}

/** To a place of the app; any other address does nothing. */
function followLink(url: string) {
  const path = channelLink(url);
  // An address that is no channel link is read as an empty route, and the check below then ends it
  // before anything opens.
  const { sid, cid } = readRoute(path ?? '');
  if (path === undefined || sid === undefined || cid === undefined) return;
  // The thread stands in the query, after the question mark. Without one the key is left out
  // altogether, and the channel opens by itself.
  const thread = threadIn(path.split('?')[1]);
  openPlace({ room: sid, channelId: cid, ...(thread && { thread }) });
}
