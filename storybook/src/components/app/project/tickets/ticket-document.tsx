/*
 * Shows one ticket either as a formatted page or as a single markdown text. On the page, a shared
 * description is edited in place and goes straight to `onSave`. In the markdown view, typing makes
 * a draft that lives in state and in `UnsavedTextsContext`; leaving the field or pressing Ctrl or
 * Cmd with Enter calls `save`. That compares the draft with what is shown, sends just the fields
 * that differ, and drops the draft once `onSave` reports success. A failed save leaves the draft
 * in place.
 */
import { type KeyboardEvent, type ReactNode, use, useRef, useState } from 'react';
import type { ProjectRecord } from '#backend/records/project.ts';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { CardTextEditing } from '#storybook/src/components/app/card-text-editor/card-text-editing.ts';
import { CardTextEditor } from '#storybook/src/components/app/card-text-editor/card-text-editor.tsx';
import { useCardSource } from '#storybook/src/components/app/card-text-editor/use-card-source.ts';
import { MentionCards, ProfileCards } from '#storybook/src/components/app/message/mention.tsx';
import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';
import { UnsavedTextsContext, whyUnsaved } from '#storybook/src/components/app/use-unsaved-text.ts';
import { ticketFromSource, ticketSource } from '#storybook/src/lib/tickets/ticket-source.ts';

/**
 * A field that is absent was not changed, which is different from one that is empty.
 */
export type TicketText = Partial<Pick<ProjectRecord, 'title' | 'detail'>>;

type SaveOptions = {
  /** The description holds what everybody wrote. */
  shared: boolean;
};

type ProjectTicketDocumentProps = {
  readonly ticket: ProjectRecord;
  /** Shows its markdown. */
  readonly source: boolean;
  readonly canEdit: boolean;
  /** Tells this ticket's shared text from all others. */
  readonly surface: string;
  /**
   * Gets the ticket as it was when the person began. Tells whether the change was saved; whoever fails
   * says so.
   */
  readonly onSave: (
    seen: ProjectRecord,
    text: TicketText,
    options: SaveOptions,
  ) => Promise<boolean>;
  /** What goes on with it, under its text. */
  readonly children?: ReactNode;
};

/** Headings within the description, which stay smaller than the ticket's title. */
const HEADINGS =
  '[&>div_h1]:text-subject! [&>div_h2]:border-b-0! [&>div_h2]:pb-0! [&>div_h2]:text-title! [&>div_h3]:text-read!';

/** One ticket as a page. */
export function ProjectTicketDocument(props: ProjectTicketDocumentProps) {
  const { ticket, source, canEdit, surface, onSave, children } = props;
  const { title, detail } = ticket;
  // Without this context, or without `canEdit`, the description is drawn as plain message text.
  const isShared = !!use(CardTextEditing);
  const profileCard = use(ProfileCards);
  // `Source` is a component of its own, so its draft is set up anew whenever the markdown view
  // opens, from what the context has kept.
  if (source) return <Source {...props} />;
  return (
    <div className="fade-below min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 pt-6.5 pb-10 @2xl:px-10">
      <article className={`mx-auto max-w-160 ${HEADINGS}`}>
        <h3 dir="auto" className="wrap-anywhere mb-3.5 text-balance font-semibold text-heading">
          {title}
        </h3>
        <MentionCards card={profileCard}>
          {isShared && canEdit ? (
            <CardTextEditor
              surface={surface}
              detail={detail}
              onSave={(next) => void onSave(ticket, { detail: next }, { shared: true })}
            />
          ) : (
            detail && <MessageText text={detail} />
          )}
        </MentionCards>
      </article>
      {children}
    </div>
  );
}

/**
 * What was written as markdown and isn't saved, and the ticket that it began with. It stays while other
 * tickets show, and beyond the program's end.
 */
function useSourceDraft(ticket: ProjectRecord) {
  const { read, keep } = use(UnsavedTextsContext);
  const id = `ticket:${ticket.id}`;
  // Read on the first render and not again, so it stays what was found then, however often `keep`
  // runs later. Another ticket needs a new mount to get its own draft.
  const [left] = useState(() => read(id));
  // `over` is the markdown that the draft was begun on. If the ticket no longer yields the same
  // text, somebody changed it in the meantime.
  const isReplaced = !!left && left.over !== ticketSource(ticket);
  // For a replaced ticket, `seen` gets its old title and description back from `over`, while its
  // other fields are the present ones. `onSave` can then tell what the person had in front of
  // them.
  const [draft, setDraft] = useState(
    left && {
      text: left.text,
      seen: isReplaced ? { ...ticket, ...ticketFromSource(left.over) } : ticket,
    },
  );
  // The notice shows only while the text is exactly what was left behind; the first edit takes it
  // away.
  return {
    draft,
    notice: left && draft?.text === left.text ? whyUnsaved(isReplaced) : undefined,
    write(text: string) {
      // Fixed by the first change. Later updates of the ticket don't move it, or a save would pass
      // off text that the person never saw as their starting point.
      const seen = draft?.seen ?? ticket;
      setDraft({ text, seen });
      keep(id, { text, over: ticketSource(seen) });
    },
    discard() {
      setDraft(undefined);
      keep(id, undefined);
    },
  };
}

/** All of it is one text, whose first line is the title. */
function Source({ ticket, canEdit, surface, onSave }: ProjectTicketDocumentProps) {
  const { draft, notice, write, discard } = useSourceDraft(ticket);
  const [pending, setPending] = useState(false);
  // A ref, because blur and the shortcut can both call `save` before the next render, when
  // `pending` would still read false.
  const running = useRef(false);
  const failed = useRef(false);
  const shared = useCardSource(surface, ticket.detail, !!draft);
  const { title, detail } = draft?.seen ?? ticket;
  // The shared text, where there is one, is newer ground than the ticket's own description, so it
  // is shown and compared against.
  const shown = { title, detail: shared?.text ?? detail };

  /** @param anew also over what others did meanwhile, which the person was told of */
  async function save(anew = false) {
    if (!draft || running.current) return;
    const next = ticketFromSource(draft.text);
    const isSame = next.detail === shown.detail.trim();
    // Neither a draft without a title nor one that changes nothing reaches `onSave`; both are
    // dropped, and the ticket shows as it was.
    if (!next.title || (isSame && next.title === title)) return discard();
    running.current = true;
    setPending(true);
    // Merged only if the description differs, so a new title alone leaves the shared text
    // untouched.
    const merged = isSame ? undefined : shared?.merge(next.detail);
    // If just the title went from "Login" to "Sign in", this is `{ title: 'Sign in' }` with no
    // `detail` key.
    const text = {
      ...(next.title !== title && { title: next.title }),
      ...(!isSame && { detail: merged?.text ?? next.detail }),
    };
    // Held across the wait, and released only after `keep` and `discard` have run or the save has
    // failed.
    const release = merged && shared?.hold();
    // A plain save names the ticket as it was at the start of the draft; `anew` names the present
    // one, so changes made since then no longer count as unseen.
    const isSaved = await onSave(anew ? ticket : draft.seen, text, { shared: !!merged });
    if (isSaved) {
      merged?.keep();
      discard();
    }
    release?.();
    failed.current = !isSaved;
    running.current = false;
    setPending(false);
  }

  function onKeyDown(press: KeyboardEvent) {
    // After a failed save the shortcut saves anew. Blur doesn't, so merely leaving the field won't
    // write over what others did.
    if (press.key === 'Enter' && (press.ctrlKey || press.metaKey)) {
      press.preventDefault();
      void save(failed.current);
    }
    // An Escape that ends an input method's composition keeps the draft. With a draft, the key
    // stops here; without one it goes on to whatever surrounds the text.
    if (press.key === 'Escape' && draft && !press.nativeEvent.isComposing) {
      press.stopPropagation();
      discard();
    }
  }

  // The text is read-only while a save runs, so nothing can be typed that the save doesn't hold
  // and `discard` would then lose.
  return (
    <>
      {notice && !pending && (
        <div className="mx-auto w-full max-w-192 px-6 pt-4">
          <FormError>{notice}</FormError>
        </div>
      )}
      <textarea
        aria-label="Ticket as Markdown"
        spellCheck={false}
        dir="auto"
        readOnly={!canEdit || pending}
        value={draft?.text ?? ticketSource(shown)}
        onChange={({ target }) => write(target.value)}
        onBlur={() => void save()}
        onKeyDown={onKeyDown}
        className="mx-auto min-h-0 w-full max-w-192 flex-1 resize-none bg-transparent px-6 pt-6.5 pb-10 font-mono text-note leading-5.5 outline-hidden"
      />
    </>
  );
}
