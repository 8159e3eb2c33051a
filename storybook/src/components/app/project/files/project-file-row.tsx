/*
 * Shows one file of a project's library as a row that can be opened, renamed in place and acted on
 * through a menu. The row itself holds only whether it is being renamed; what is open, busy or
 * noticed comes from its owner through props. Renaming starts with F2 or from the menu in `End`,
 * which swaps the row's button for `NameField`, and that field reports back once through `onEnd`.
 * Focus follows along: into the field as it appears, and back to the button when it goes.
 */
import { FileImage, FileText, MoreHorizontal } from 'lucide-react';
import { type ReactNode, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { MAX_FILE_NAME } from '#common/limits.ts';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { projectFileKind } from '#storybook/src/components/app/project/files/file-kind.ts';
import { projectRowIcon, projectRowMeta } from '#storybook/src/components/app/project/looks.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#storybook/src/components/ui/dropdown-menu.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { dateTime } from '#storybook/src/lib/format-time.ts';

type ProjectFileRowProps = {
  readonly id: string;
  readonly name: string;
  readonly image: boolean;
  /** The thread it was shared in, or "Project chat". */
  readonly from: string;
  readonly by: string;
  /**
   * Has to be a valid time in milliseconds: `toISOString` in `End` throws a RangeError on NaN.
   */
  readonly at: number;
  /** Its thread is put away. */
  readonly archived?: boolean;
  /** It stands in a folder. */
  readonly nested?: boolean;
  readonly open?: boolean;
  /** It is being opened. */
  readonly busy?: boolean;
  readonly notice?: string | undefined;
  /**
   * Called on every press, also while the row is open or busy, so the owner decides what a press
   * does then.
   */
  readonly onOpen: () => void;
  readonly onShowInChat: () => void;
  /** Tells the person itself how it went. */
  readonly onRename?: ((name: string) => Promise<unknown>) | undefined;
  readonly onRemove?: (() => void) | undefined;
  /** What the opened file shows. */
  readonly children?: ReactNode;
};

export function ProjectFileRow(props: ProjectFileRowProps) {
  const { id, name, image, from, open = false, busy = false, nested, notice, children } = props;
  const { onOpen, onRename } = props;
  const [renaming, setRenaming] = useState(false);
  const button = useRef<HTMLButtonElement>(null);
  const field = useRef<HTMLInputElement>(null);
  // Tells the end of a renaming from the first render, where `renaming` is false as well and the
  // row must not grab the focus.
  const wasRenaming = useRef(false);
  useLayoutEffect(() => {
    if (wasRenaming.current && !renaming) button.current?.focus();
    wasRenaming.current = renaming;
  }, [renaming]);
  const Icon = image ? FileImage : FileText;
  return (
    <li>
      <div
        className={cn(
          'group/row relative flex min-h-9 items-center rounded-md text-note transition-colors focus-within:bg-accent hover:bg-accent has-data-open:bg-accent',
          nested ? 'ps-10' : 'ps-4',
          open && 'bg-accent',
        )}
      >
        {renaming && onRename ? (
          <>
            <Icon aria-hidden="true" className={`${projectRowIcon} me-5`} />
            <NameField
              ref={field}
              name={name}
              onRename={onRename}
              onEnd={() => setRenaming(false)}
            />
          </>
        ) : (
          <button
            ref={button}
            type="button"
            data-file-source={id}
            aria-label={`Open file ${name} from ${from}`}
            aria-expanded={open}
            aria-disabled={busy || undefined}
            onClick={onOpen}
            onKeyDown={(press) => {
              // Without `onRename` the key keeps whatever meaning it has elsewhere.
              if (press.key !== 'F2' || !onRename) return;
              press.preventDefault();
              setRenaming(true);
            }}
            className="flex min-h-9 min-w-0 flex-1 items-center gap-5 rounded-md text-start focus-visible:-outline-offset-2"
          >
            <Icon aria-hidden="true" className={projectRowIcon} />
            <span dir="auto" className="min-w-0 truncate">
              {name}
            </span>
          </button>
        )}
        <End {...props} field={field} onEdit={onRename && (() => setRenaming(true))} />
      </div>
      {notice && (
        <p role="status" className="px-4 pb-2 text-muted-foreground text-note">
          {notice}
        </p>
      )}
      {open && children && <div className="px-4 pt-1 pb-3">{children}</div>}
    </li>
  );
}

/**
 * The end of a row: kind, time and menu. The menu's button lies over the place of the time, which
 * turns invisible while the row is hovered, focused or has its menu open, so the row keeps its
 * width.
 */
function End({
  name,
  by,
  at,
  archived,
  onEdit,
  onShowInChat,
  onRemove,
  field,
}: ProjectFileRowProps & {
  /**
   * Undefined where the file can't be renamed, which also leaves "Rename" out of the menu.
   */
  onEdit: (() => void) | undefined;
  field: RefObject<HTMLInputElement | null>;
}) {
  // The focus returns here when the menu closes, unless the name field is there. After "Rename" it
  // has to go to the field, because a blur there would save and end the renaming at once.
  const trigger = useRef<HTMLButtonElement>(null);
  return (
    <div className="ms-3 flex shrink-0 items-center gap-4 pe-2">
      <span className={`${projectRowMeta} max-w-16 truncate @max-[28rem]/files:hidden`}>
        {projectFileKind(name)}
      </span>
      <time
        dateTime={new Date(at).toISOString()}
        title={`${by} · ${dateTime(at)}${archived ? ' · Archived thread' : ''}`}
        className={`${projectRowMeta} min-w-9 max-w-24 truncate text-end group-has-data-open/row:invisible pointer-coarse:me-7 not-pointer-coarse:group-focus-within/row:invisible not-pointer-coarse:group-hover/row:invisible`}
      >
        <Ago at={at} />
      </time>
      <DropdownMenu>
        <DropdownMenuTrigger
          ref={trigger}
          render={<Button variant="ghost" size="icon-sm" label={`More for ${name}`} />}
          className="absolute end-1 opacity-0 data-open:opacity-100 group-focus-within/row:opacity-100 group-hover/row:opacity-100 pointer-coarse:opacity-100"
        >
          <MoreHorizontal />
        </DropdownMenuTrigger>
        <DropdownMenuContent align="end" finalFocus={() => field.current ?? trigger.current}>
          <DropdownMenuItem onSelect={onShowInChat}>Show in chat</DropdownMenuItem>
          {onEdit && <DropdownMenuItem onSelect={onEdit}>Rename</DropdownMenuItem>}
          {onRemove && (
            <DropdownMenuItem
              variant="destructive"
              data-agent-confirm="Removes this file for everybody"
              onSelect={onRemove}
            >
              Remove from library
            </DropdownMenuItem>
          )}
        </DropdownMenuContent>
      </DropdownMenu>
    </div>
  );
}

type NameFieldProps = {
  ref: RefObject<HTMLInputElement | null>;
  name: string;
  onRename: (name: string) => Promise<unknown>;
  onEnd: () => void;
};

function NameField({ ref, name, onRename, onEnd }: NameFieldProps) {
  // Takes `name` only as its start: a new name arriving from outside doesn't overwrite what is
  // being typed.
  const [text, setText] = useState(name);
  const [saving, setSaving] = useState(false);
  // Leaving the field and its end come one after another.
  const over = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as it appears
  useLayoutEffect(() => {
    // Selects the name without its ending, so that typing keeps it: "report.final.pdf" has its
    // last dot at 12, which selects "report.final". For ".env" the dot is at 0, and for "README"
    // there is none, so all of it is selected.
    const dot = name.lastIndexOf('.');
    ref.current?.focus();
    ref.current?.setSelectionRange(0, dot > 0 ? dot : name.length);
  }, []);

  function end() {
    // Whoever comes first ends it. After Escape, a blur caused by the field going away finds
    // `over` set in `save`, so the abandoned text isn't saved.
    if (over.current) return;
    over.current = true;
    onEnd();
  }

  async function save() {
    // Enter starts saving and the blur that may follow must not send the same name twice.
    if (over.current || saving) return;
    const next = text.trim();
    // An empty name, or one that differs only by spaces around it, counts as no change and just
    // closes the field.
    if (next && next !== name) {
      setSaving(true);
      // A failure closes the field like a success does, since `onRename` reports the outcome
      // itself. The catch keeps the rejection from going unhandled and lets `end` run.
      await onRename(next).catch(() => {});
    }
    end();
  }

  return (
    <input
      ref={ref}
      aria-label={`New name for ${name}`}
      dir="auto"
      value={text}
      maxLength={MAX_FILE_NAME}
      disabled={saving}
      onChange={({ target }) => setText(target.value)}
      onBlur={() => void save()}
      onKeyDown={(press) => {
        // While an input method is composing, Enter and Escape belong to it and must neither save
        // nor end the renaming.
        if (press.nativeEvent.isComposing) return;
        if (press.key === 'Enter') void save();
        if (press.key !== 'Escape') return;
        // Keeps handlers further up from acting on the same Escape, which is meant for the field
        // alone.
        press.stopPropagation();
        end();
      }}
      className="-ms-1.5 h-7 min-w-0 flex-1 rounded-sm bg-card px-1.5 outline-hidden ring-2 ring-ring"
    />
  );
}
