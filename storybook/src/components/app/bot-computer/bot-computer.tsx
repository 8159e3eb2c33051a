/** The window onto a bot's computer. Nothing in it acts on the bot: one talks with it beside. */
import { AppWindow, Folder, SquareTerminal, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { BotFile, BotPreview, BotStep } from '#backend/records/bot.ts';
import { AppPane } from '#storybook/src/components/app/bot-computer/app-pane.tsx';
import { Files } from '#storybook/src/components/app/bot-computer/files.tsx';
import { Monitor } from '#storybook/src/components/app/bot-computer/monitor.tsx';
import { Terminal } from '#storybook/src/components/app/bot-computer/terminal.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { EDITOR, focusOnceThere } from '#storybook/src/lib/focus-once-there.ts';

/**
 * The current tab, the opened path and the picked app aren't among these, because Main keeps them
 * itself.
 */
export type BotComputerProps = {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
  readonly name: string;
  /**
   * Sets the dot and the word in the header, and goes on to Monitor and Terminal.
   */
  readonly working: boolean;
  /** Nothing while they are being loaded. */
  readonly steps: readonly BotStep[] | undefined;
  readonly previews: readonly BotPreview[];
  /** Nothing while they are being loaded. */
  readonly files: readonly BotFile[] | undefined;
  readonly filesProblem?: string | undefined;
  /**
   * Called on each switch to the Files tab and for a refresh there, so it has to bear being called
   * repeatedly. Opening the window doesn't call it, as the first tab is the terminal.
   */
  readonly onLoadFiles: () => void;
  /** Left out where it wouldn't help. */
  readonly onRetryFiles?: (() => void) | undefined;
  /**
   * Null stands for a file that isn't text. A rejection is shown to the person by its message.
   */
  readonly onRead: (path: string) => Promise<string | null>;
  readonly onDownload: (path: string) => Promise<unknown>;
  /** Stands beside it. */
  readonly chat?: ReactNode;
};

/**
 * The keys are the tab values: they type the tab state, vet what a tab change reports and set the
 * order of the triggers. A new key also needs a TabsContent of the same value in Main.
 */
const TABS = {
  terminal: { label: 'Terminal', icon: SquareTerminal },
  files: { label: 'Files', icon: Folder },
  app: { label: 'App', icon: AppWindow },
} as const;

/**
 * Used both as the aside's data-slot and in the initialFocus selector, which has to match it to
 * find the editor.
 */
const CHAT = 'bot-computer-chat';

/**
 * Puts Main and the optional chat into one dialog. With a chat the first focus aims at the editor
 * inside it, otherwise at the content. The dialog's own close button is off, and Main draws one
 * only where there is no chat.
 */
export function BotComputer(props: BotComputerProps) {
  const { open, onOpenChange, name, chat } = props;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent
        size="workspace"
        showCloseButton={false}
        initialFocus={chat ? `[data-slot="${CHAT}"] ${EDITOR}` : 'content'}
        className="gap-1.5 bg-sidebar p-0 md:p-1.5"
      >
        <Main {...props} />
        {chat && (
          <aside
            ref={focusOnceThere}
            data-slot={CHAT}
            aria-label={`Chat with ${name}`}
            className="flex min-h-0 min-w-0 flex-col overflow-hidden bg-background shadow-sheet max-md:h-1/2 md:w-72 md:rounded-lg lg:w-98"
          >
            {chat}
          </aside>
        )}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Draws the header, the tabs and their panes. The opened path and the picked app are held here
 * rather than in the panes, so they outlast a switch between tabs.
 */
function Main(props: BotComputerProps) {
  const { name, working, steps, previews, chat, onLoadFiles } = props;
  const [tab, setTab] = useState<keyof typeof TABS>('terminal');
  const [path, setPath] = useState<string>();
  // Undefined until somebody picks an app, and AppPane then shows the last one. A pick stays here
  // when its app goes, and counts again if the same address returns.
  const [preview, setPreview] = useState<string>();
  return (
    <Tabs
      value={tab}
      onValueChange={(next) => {
        // The reported value isn't typed as a key of TABS, so it is checked before the cast; null,
        // for one, leaves the tab as it was.
        if (!(typeof next === 'string' && next in TABS)) return;
        setTab(next as keyof typeof TABS);
        // Runs on each switch, not just the first, so files made since the last look can turn up.
        if (next === 'files') onLoadFiles();
      }}
      className="min-h-0 flex-1 gap-0"
    >
      <header className="flex h-12 shrink-0 items-center gap-2 ps-4 pe-2 md:pe-3.5">
        <DialogTitle dir="auto" className="min-w-0 truncate text-title">
          {name}'s computer
        </DialogTitle>
        <span
          aria-hidden="true"
          className={cn(
            'ms-1 size-2 shrink-0 rounded-full',
            working ? 'bg-online' : 'bg-muted-foreground',
          )}
        />
        <span className="text-muted-foreground">{working ? 'Working' : 'Idle'}</span>
        <DialogDescription className="sr-only">
          What it runs, its files and its app. Watch only.
        </DialogDescription>
        <TabsList aria-label="Computer view" className="ms-auto">
          {Object.entries(TABS).map(([value, { label, icon: Icon }]) => (
            <TabsTrigger key={value} value={value}>
              <Icon className="size-3.75" />
              <span className="max-md:sr-only">{label}</span>
            </TabsTrigger>
          ))}
        </TabsList>
        {!chat && (
          <DialogClose render={<Button variant="ghost" size="icon" label="Close" />}>
            <X />
          </DialogClose>
        )}
      </header>
      <Monitor on={working}>
        <TabsContent value="terminal" className="h-full">
          <Terminal steps={steps} working={working} />
        </TabsContent>
        <TabsContent value="files" className="h-full">
          <Files
            files={props.files}
            problem={props.filesProblem}
            onRetry={props.onRetryFiles}
            path={path}
            onPath={setPath}
            onRefresh={onLoadFiles}
            onRead={props.onRead}
            onDownload={props.onDownload}
          />
        </TabsContent>
        <TabsContent value="app" className="h-full">
          <AppPane previews={previews} preview={preview} onPreview={setPreview} />
        </TabsContent>
      </Monitor>
    </Tabs>
  );
}
