/** The panel beside a project's chat: its tabs, and the chats that were opened there. */
import { Activity, type ReactNode, useMemo, useState } from 'react';
import { BackToFiles } from '#src/projects/screen/back-to-files.tsx';
import { PanelChat } from '#src/projects/screen/panel-chat.tsx';
import { useNarrow } from '#src/projects/screen/use-narrow.ts';
import { useProject } from '#src/projects/use-project.ts';
import { moveIn, useWhere } from '#src/projects/where/place-in-project.ts';
import { choose, shownView } from '#src/projects/where/where.ts';
import { Entries } from '#src/workspace/entries.tsx';
import { entriesOf } from '#src/workspace/features.ts';
import { focusComposer } from '#src/workspace/focus-composer.ts';
import { usePlace } from '#src/workspace/place.ts';
import { isPrivatePlace } from '#src/workspace/place-store.ts';
import type { NameIn } from '#src/workspace/regions.ts';
import { PanelHead } from '#storybook/src/components/app/project/panel-head.tsx';
import { ProjectTabs } from '#storybook/src/components/app/project/project-tabs.tsx';

/**
 * Draws the tab bar, the opened chats and the tab views side by side and lets `Resting` show one
 * of them. When a chat is in front the tab bar is left out, and the chat brings its own back
 * button.
 */
export function ProjectPanel({ groupId }: { groupId: string }) {
  const view = useWhere(groupId, shownView);
  const chats = useWhere(groupId, (where) => where.chats);
  const chat = useWhere(groupId, (where) => where.chat);
  // The tab bar hands its two elements up through these setters, and the shown view receives them
  // through `PanelHead`. They are state and not refs, because the view has to render again once
  // the elements exist.
  const [lead, setLead] = useState<Element | null>(null);
  const [actions, setActions] = useState<Element | null>(null);
  // Keeps the same object until one of the elements changes, so other renders of the panel don't
  // hand `PanelHead` a new value.
  const head = useMemo(() => ({ lead, actions }), [lead, actions]);
  const isPrivate = usePlace(isPrivatePlace);
  return (
    <>
      <Entries of="projectBands" groupId={groupId} />
      {view !== 'chat' && (
        <Tabs
          groupId={groupId}
          value={view}
          isPrivate={isPrivate}
          lead={setLead}
          actions={setActions}
        />
      )}
      <BackToFiles groupId={groupId} />
      {chats.map((id) => (
        <Resting key={id} shown={view === 'chat' && id === chat}>
          <PanelChat groupId={groupId} chatId={id} />
        </Resting>
      ))}
      {entriesOf('projectTabs').map(({ name, entry: { View } }) => (
        <Resting key={name} shown={view === name} isPrivate={isPrivate} once>
          <PanelHead value={view === name ? head : NOWHERE}>
            <View groupId={groupId} />
          </PanelHead>
        </Resting>
      ))}
    </>
  );
}

/**
 * Given to the views that aren't in front, so that they get no elements of the tab bar. One
 * constant outside the component keeps its identity across renders.
 */
const NOWHERE = { lead: null, actions: null };

type RestingProps = {
  shown: boolean;
  /** It begins when somebody first looks at it. */
  once?: boolean;
  /** No bot at the person's screen reads it: tickets, files and plans quote what was said. */
  isPrivate?: boolean;
  children: ReactNode;
};

/** Keeps what was begun in a view while another one shows, and listens to nothing meanwhile. */
function Resting({ shown, once = false, isPrivate = false, children }: RestingProps) {
  // Without `once` the children begin at once, even hidden, as the chats do. With `once` and not
  // shown it starts false and nothing is mounted, so an unopened tab costs no work.
  const [begun, setBegun] = useState(shown || !once);
  // Set during render, so the view appears without an empty pass first. The `!begun` guard ends
  // the repetition, and nothing sets it back to false: a view once begun stays mounted.
  if (shown && !begun) setBegun(true);
  if (!begun) return null;
  return (
    <Activity mode={shown ? 'visible' : 'hidden'}>
      <div data-agent-hidden={isPrivate ? '' : undefined} className="flex min-h-0 flex-1 flex-col">
        {children}
      </div>
    </Activity>
  );
}

type TabsProps = {
  groupId: string;
  value: NameIn<'projectTabs'>;
  isPrivate: boolean;
  lead: (element: Element | null) => void;
  actions: (element: Element | null) => void;
};

/**
 * Chooses which tabs to offer, and handles switching and closing. The view in front comes from the
 * parent as `value`.
 */
function Tabs({ groupId, value, isPrivate, lead, actions }: TabsProps) {
  const narrow = useNarrow();
  // One mark per entry, in the order of `entriesOf`; the list below is matched to it by index, so
  // both must walk the same unfiltered entries.
  const marks = useProject(groupId, (project) => {
    // A tab that joined later would push the next ones from under the pointer.
    const known = project.data !== undefined || !!project.error;
    // An entry without `isFilled` counts as filled from the start. One that has it is asked only
    // after the project has data or an error.
    return entriesOf('projectTabs').map(({ entry: { isFilled, news } }) => ({
      isFilled: isFilled ? known && isFilled(project) : true,
      news: news?.(project),
    }));
  });
  // The current tab stays even when it isn't filled, otherwise the person would look at a view
  // without a tab. For marks true, false, false with the third in front, the first and third
  // remain.
  const tabs = entriesOf('projectTabs').flatMap(({ name, entry: { label, icon } }, index) =>
    marks[index]?.isFilled || name === value
      ? [{ id: name, label, icon, news: marks[index]?.news }]
      : [],
  );
  return (
    <ProjectTabs
      tabs={tabs}
      value={value}
      onChange={(next) => moveIn(groupId, (where) => choose(where, next))}
      isPrivate={isPrivate}
      lead={lead}
      actions={actions}
      onClose={() => {
        // In a narrow window closing means turning to the chat, and `open` keeps its value for a
        // wide one. In a wide window the panel itself closes and `pane` is left alone.
        moveIn(groupId, (where) =>
          narrow ? { ...where, pane: 'coordinator' } : { ...where, open: false },
        );
        // Comes after the move, as the closed panel can no longer hold the focus.
        focusComposer(groupId);
      }}
    />
  );
}
