/** What a project shows in its chats: suggested threads, who is at work, and a bot's plan. */
import { succeeds } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useIsEditable, useProject } from '#src/projects/use-project.ts';
import { moveIn } from '#src/projects/where/place-in-project.ts';
import { choose } from '#src/projects/where/where.ts';
import { usePlace } from '#src/workspace/place.ts';
import { isPrivatePlace } from '#src/workspace/place-store.ts';
import {
  ProjectBotPlan,
  ProjectChatPills,
  SuggestedThreads,
} from '#storybook/src/components/app/project/project-thread.tsx';

type ProjectProps = { groupId: string };

/**
 * Starting takes several suggestions at once while dismissing takes one, so both go through
 * decide, which expects a list.
 */
export function Suggestions({ groupId }: ProjectProps) {
  // Picks just the fields that are drawn.
  const items = useProject(groupId, (project) =>
    project.suggestions().map(({ id, title, detail }) => ({ id, title, detail })),
  );
  // The promise is returned to SuggestedThreads, which thereby can wait for the outcome; no
  // failure is caught here.
  const decide = (ids: string[], start: boolean) =>
    rpc.projects.suggestions({ groupId, ids, start });
  return (
    <SuggestedThreads
      items={items}
      canStart={useIsEditable(groupId)}
      onStart={(ids) => decide(ids, true)}
      onDismiss={(id) => decide([id], false)}
    />
  );
}

/**
 * Shows who is at work and what is being listened to. Opening the threads leads to the overview,
 * where their list stands.
 */
export function WorkPills({ groupId }: ProjectProps) {
  const working = useProject(groupId, (project) => project.working());
  // Until the project has loaded there is nothing to list, so the pills get an empty array.
  const listening = useProject(groupId, ({ data }) => data?.listening ?? []);
  return (
    <ProjectChatPills
      working={working}
      listening={listening}
      canEdit={useIsEditable(groupId)}
      onOpenThreads={() => moveIn(groupId, (where) => choose(where, 'overview'))}
      onStopListening={(id) =>
        void succeeds(
          rpc.projects.stopListening({ groupId, id }),
          'Couldn’t stop listening. Try again.',
        )
      }
    />
  );
}

/**
 * Draws nothing while the project loads or when the bot isn't in its team.
 */
export function WorkerPlan({ groupId, botId }: ProjectProps & { botId: string }) {
  // Yields undefined for an unknown bot, which the render below relies on. A bot without steps
  // still counts as found and gets an empty plan.
  const bot = useProject(groupId, ({ data }) => {
    const found = data?.team.find(({ id }) => id === botId);
    return found && { steps: found.steps ?? [], status: found.status };
  });
  // In a private place the wrapper carries data-agent-hidden. The attribute is left out entirely
  // otherwise, since an empty value would still count as present.
  const isPrivate = usePlace(isPrivatePlace);
  return (
    bot && (
      <div data-agent-hidden={isPrivate ? '' : undefined} className="contents">
        <ProjectBotPlan bot={bot} />
      </div>
    )
  );
}
