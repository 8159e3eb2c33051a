/** The screen of a project: its chat, and beside it what is worked on. */
import { TriangleAlert } from 'lucide-react';
import { Component, type ReactNode, useEffect, useEffectEvent } from 'react';
import { useKeepTrying } from '#src/lib/live-guard/use-keep-trying.ts';
import { useAttentionFocus } from '#src/projects/screen/attention-focus.ts';
import { CoordinatorChat } from '#src/projects/screen/coordinator-chat.tsx';
import { ProjectPanel } from '#src/projects/screen/panel.tsx';
import { ThreadLinks } from '#src/projects/screen/thread-links.tsx';
import { useNarrow } from '#src/projects/screen/use-narrow.ts';
import { refetchProject, useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { getPrefs, savePrefs, usePref } from '#src/voice-prefs.ts';
import { liesAboveHeaders } from '#src/workspace/frame/above-headers.ts';
import { useHeaderSlots } from '#src/workspace/frame/header-slots.ts';
import { useLanding } from '#src/workspace/landing.ts';
import { usePlace } from '#src/workspace/place.ts';
import type { OpenChannel } from '#src/workspace/place-store.ts';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { ProjectSplit } from '#storybook/src/components/app/project/project-split.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';

/**
 * Shows `otherwise` for a channel that isn't a project. The key ties boundary and content to one
 * channel, so moving to another project starts afresh and doesn't carry over a failure. The
 * coordinator's chat is handed to the boundary as well, to be drawn when the rest can't be.
 */
export function ProjectScreen({ otherwise }: { otherwise: ReactNode }) {
  const channel = usePlace((place) => place.channel);
  if (!channel?.bot_project) return otherwise;
  return (
    <ProjectBoundary key={channel._id} chat={<CoordinatorChat channel={channel} />}>
      <ConnectedProject channel={channel} />
    </ProjectBoundary>
  );
}

/**
 * Joins the chat and the panel, and runs the hooks that retry loading and bring the wanted part
 * into view. It is drawn inside the boundary, so an error thrown while rendering here ends up
 * there.
 */
function ConnectedProject({ channel }: { channel: OpenChannel }) {
  const groupId = channel._id;
  // A failed load that is kept as state, not thrown: the screen stays and `useKeepTrying` is given
  // the refetch. The boundary deals with errors thrown in rendering.
  const failed = useProject(groupId, ({ error }) => !!error);
  useKeepTrying(failed, () => void refetchProject(groupId));
  useLandingInView(groupId);
  useAttentionFocus(groupId);
  const narrow = useNarrow();
  // `pane` matters in a narrow window and `open` in a wide one. Each keeps its value while the
  // other decides, so resizing loses neither choice.
  const pane = useWhere(groupId, (where) => where.pane);
  const open = useWhere(groupId, (where) => where.open);
  // The split is a preference of the person, not of the project. On saving, the other panel widths
  // are copied along, since the whole `panelWidths` object is replaced.
  const share = usePref(({ panelWidths }) => panelWidths.projectSplit);
  // Translates the pane's name into the split's: coordinator gives chat, project gives work. In a
  // wide window the result is unused, and the split shows both or, with the panel closed, the
  // chat.
  const inNarrow = pane === 'coordinator' ? 'chat' : 'work';
  return (
    <ThreadLinks groupId={groupId}>
      <section aria-label="Project workspace" className="flex min-h-0 flex-1 flex-col bg-sidebar">
        {narrow && <PaneTabs groupId={groupId} value={pane} />}
        <ProjectSplit
          shown={narrow ? inNarrow : open ? 'both' : 'chat'}
          share={share}
          onShare={(next) =>
            savePrefs({ panelWidths: { ...getPrefs().panelWidths, projectSplit: next } })
          }
          chat={
            <section aria-label="Project chat" className="flex min-h-0 flex-1 flex-col">
              <CoordinatorChat channel={channel} />
            </section>
          }
          work={
            <section
              aria-label="Project work"
              tabIndex={-1}
              className="flex min-h-0 flex-1 flex-col outline-hidden"
            >
              <ProjectPanel groupId={groupId} />
            </section>
          }
        />
      </section>
    </ThreadLinks>
  );
}

/** A message of the project's own chat that somebody wants to see: in a narrow window the chat comes first. */
function useLandingInView(groupId: string) {
  const landing = useLanding();
  // Undefined unless the landing is in this very channel, so a landing in some other channel
  // doesn't turn the pane.
  const turn = landing?.channelId === groupId ? landing.turn : undefined;
  // An effect event sees the current `groupId` without being a dependency, so the effect below can
  // depend on the turn alone.
  const show = useEffectEvent(() =>
    moveIn(groupId, (where) => ({ ...where, pane: 'coordinator' })),
  );
  // Runs when the turn changes and not on each render. Otherwise a person who went to the project
  // pane after landing would be pulled back to the chat.
  useEffect(() => {
    if (turn !== undefined) show();
  }, [turn]);
}

/**
 * The same two values as the `pane` that is stored for the project; the tab triggers below must
 * use exactly these.
 */
type PaneTabsProps = { groupId: string; value: 'coordinator' | 'project' };

/**
 * Switches between chat and panel in a narrow window. The empty span on the right balances the one
 * with the leading controls, which keeps the tabs centred.
 */
function PaneTabs({ groupId, value }: PaneTabsProps) {
  const { leading } = useHeaderSlots();
  return (
    <div ref={liesAboveHeaders} className="flex shrink-0 items-center p-1">
      <span className="flex flex-1">{leading}</span>
      <Tabs
        value={value}
        onValueChange={(pane) =>
          moveIn(groupId, (where) => ({ ...where, pane: pane as PaneTabsProps['value'] }))
        }
      >
        <TabsList aria-label="Workspace pane">
          <TabsTrigger value="coordinator">Chat</TabsTrigger>
          <TabsTrigger value="project">Project</TabsTrigger>
        </TabsList>
      </Tabs>
      <span className="flex-1" />
    </div>
  );
}

/**
 * `chat` is the fallback and `children` the normal content; only one of the two is drawn at a
 * time.
 */
type ProjectBoundaryProps = { chat: ReactNode; children: ReactNode };

/** Whatever can't be drawn, people can still write to each other. */
class ProjectBoundary extends Component<ProjectBoundaryProps, { failure?: { error: unknown } }> {
  /**
   * The error is wrapped in an object, so that even a thrown undefined or null counts as a
   * failure; a bare value would look like no failure.
   */
  override state: { failure?: { error: unknown } } = {};
  /**
   * React calls this when a child throws while rendering, and merges the result into the state, so
   * the next render takes the fallback.
   */
  static getDerivedStateFromError = (error: unknown) => ({ failure: { error } });

  override render() {
    // Retry sets `failure` back to undefined, which draws the children again from the start. If
    // they throw once more, the same path leads back here.
    const { failure } = this.state;
    if (!failure) return this.props.children;
    // The thrown value may be anything, so its message is shown only for a real Error, and a
    // general text otherwise.
    const { error } = failure;
    return (
      <>
        <div role="alert" className="flex max-h-1/2 shrink-0 flex-col border-b">
          <EmptyPanel
            icon={<TriangleAlert />}
            title="Couldn’t load this project"
            description={
              error instanceof Error ? error.message : 'Check your connection and try again.'
            }
            action={
              <Button variant="outline" onClick={() => this.setState({ failure: undefined })}>
                Retry project
              </Button>
            }
          />
        </div>
        {this.props.chat}
      </>
    );
  }
}
