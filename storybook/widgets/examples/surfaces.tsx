/*
 * Shows surfaces that people rearrange: a name edited in place, resizable panels, a board of cards
 * and a dialog for cropping a photo. Where a value has to outlive a gesture, a small component
 * holds it in state, passes it down and takes the change back through a callback. The name and the
 * panel group keep their own values, starting from defaults.
 */
import { useState } from 'react';
import { AvatarCropDialog } from '#storybook/src/components/app/avatar-crop-dialog.tsx';
import { PanelResizeHandle } from '#storybook/src/components/app/panel-resize-handle.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { InlineEdit } from '#storybook/src/components/ui/inline-edit.tsx';
import {
  ResizableHandle,
  ResizablePanel,
  ResizablePanelGroup,
} from '#storybook/src/components/ui/resizable.tsx';
import type { Examples } from '#storybook/widgets/example.ts';
import { Kanban, KanbanCard, KanbanColumn } from '#weftkit/bindings/kanban.tsx';
import type { Lists } from '#weftkit/core/foundation/drag-and-drop/arrangement.ts';

/**
 * Encoding is needed because the colours contain "#", which would otherwise begin a fragment and
 * cut the picture off. It is wider than high, 900 by 600, so a square frame has something to leave
 * out.
 */
const PHOTO = `data:image/svg+xml,${encodeURIComponent(
  `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="600"><rect width="900" height="600" fill="#8fb8bd"/><circle cx="620" cy="160" r="70" fill="#f5e3b5"/><path d="M0 600 300 220 520 480 640 340 900 600z" fill="#47686c"/></svg>`,
)}`;

/**
 * The handle doesn't size the panel itself. It reports a width, the state takes it, and the new
 * render gives it to the style, the text and the handle again.
 */
function SidePanel() {
  // The same number as `defaultWidth` below, and within the 120 to 260 the handle is given.
  const [width, setWidth] = useState(180);
  return (
    <div className="flex h-28 rounded-md border">
      <aside className="relative shrink-0 border-e bg-sidebar p-3" style={{ width }}>
        {width} px
        <PanelResizeHandle
          edge="right"
          label="Resize the sidebar"
          width={width}
          min={120}
          max={260}
          defaultWidth={180}
          onResize={setWidth}
        />
      </aside>
    </div>
  );
}

/**
 * Titles by card id. The lists of the board hold ids only, so moving a card never touches its
 * title.
 */
const TICKETS: Readonly<Record<string, string>> = {
  login: 'Sign in with a code',
  search: 'Find messages by their author',
  tray: 'Keep the tray quiet at night',
  drafts: 'Drafts on every device',
};

/**
 * The board is controlled: a move reaches the screen for good only because `setLists` stores the
 * arrangement it is given.
 */
function Board() {
  // The keys are the column values and, in this order, the columns from left to right. A card id
  // may stand in one list only.
  const [lists, setLists] = useState<Lists>({
    Open: ['login', 'search'],
    Doing: ['tray'],
    Done: ['drafts'],
  });
  // Columns are drawn from the lists handed to the child function, not from the state above. The
  // label falls back to the id, since a lookup by any string may find nothing.
  return (
    <Kanban
      lists={lists}
      onListsChange={setLists}
      cardLabel={(card) => TICKETS[card] ?? card}
      className="grid grid-cols-3 gap-2"
    >
      {({ lists: shown }) =>
        Object.entries(shown).map(([column, cards]) => (
          <KanbanColumn
            key={column}
            value={column}
            className="flex min-h-36 flex-col gap-1.5 rounded-lg bg-muted p-1.5 data-over:bg-accent-strong"
          >
            {cards.map((card) => (
              <KanbanCard
                key={card}
                value={card}
                className="rounded-row bg-card p-2 text-start text-note shadow-slip data-dragging:opacity-40 data-moving:ring-2 data-moving:ring-ring"
              >
                {TICKETS[card]}
              </KanbanCard>
            ))}
          </KanbanColumn>
        ))
      }
    </Kanban>
  );
}

/**
 * The dialog is mounted only while `framing` is true, so every opening starts afresh.
 */
function FramePhoto() {
  const [framing, setFraming] = useState(false);
  // Undefined until the first crop, and so no image is drawn before it.
  const [framed, setFramed] = useState<string>();
  return (
    <div className="flex items-center gap-3">
      {framed && <img src={framed} alt="" className="size-14 rounded-full" />}
      <Button aria-haspopup="dialog" onClick={() => setFraming(true)}>
        Frame a photo
      </Button>
      {framing && (
        <AvatarCropDialog
          src={PHOTO}
          name="photo"
          onCrop={async (file) => {
            // Turns the cropped file into an address that the image can load directly.
            setFramed(URL.createObjectURL(file));
            return true;
          }}
          onClose={() => setFraming(false)}
        />
      )}
    </div>
  );
}

/**
 * Components with state are passed as they are, not called, so that React can keep their hooks.
 */
export const examples: Examples = {
  'Rename in place': () => (
    <h3 className="font-semibold text-title">
      <InlineEdit label="Channel name" defaultValue="general" />
    </h3>
  ),
  'Panel resize handle': SidePanel,
  'Panel group': () => (
    <div className="h-40 rounded-md border">
      <ResizablePanelGroup>
        <ResizablePanel defaultSize={35} minSize="80px" collapsible className="p-3">
          Tickets
        </ResizablePanel>
        <ResizableHandle withHandle />
        <ResizablePanel>
          <ResizablePanelGroup orientation="vertical">
            <ResizablePanel className="p-3">Thread</ResizablePanel>
            <ResizableHandle withHandle />
            <ResizablePanel className="p-3">Notes</ResizablePanel>
          </ResizablePanelGroup>
        </ResizablePanel>
      </ResizablePanelGroup>
    </div>
  ),
  Board,
  'Avatar crop dialog': FramePhoto,
};
