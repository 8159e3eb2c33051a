/** The profile card of a bot: what it is, what it knows, and all that can be done with it. */
import {
  Download,
  ExternalLink,
  MessageCircle,
  Monitor,
  MonitorCog,
  Pencil,
  Share2,
} from 'lucide-react';
import { type ReactNode, useId } from 'react';
import type { BotFile, BotNote, BotPreview, BotRoutine } from '#backend/records/bot.ts';
import { BotFiles } from '#storybook/src/components/app/bot-card/bot-files.tsx';
import { BotMemory } from '#storybook/src/components/app/bot-card/bot-memory.tsx';
import { BotRoutines } from '#storybook/src/components/app/bot-card/bot-routines.tsx';
import { PendingButton } from '#storybook/src/components/app/bot-card/pending-button.tsx';
import { Remix } from '#storybook/src/components/app/bot-card/remix.tsx';
import { BotFacePicker } from '#storybook/src/components/app/people/bot-face-picker.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { ProfileCard, ProfileSection } from '#storybook/src/components/app/people/profile-card.tsx';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
  AlertDialogTrigger,
} from '#storybook/src/components/ui/alert-dialog.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { shortDateTime, time } from '#storybook/src/lib/format-time.ts';
import type { BotMood, MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { isWebAddress } from '#storybook/src/lib/web-address.ts';

/**
 * The promise is handed on to the button that starts the action, and what it resolves to isn't
 * read in this code.
 */
type Action = () => Promise<unknown>;

/** What can't be done has no callback, and doesn't show. */
export type BotCardProps = {
  /**
   * Also the seed for the bot's look, so a new name doesn't change the seed.
   */
  readonly id: string;
  readonly name: string;
  readonly mood?: BotMood | undefined;
  /** Its job, in its maker's words. */
  readonly prompt: string;
  /** Its tone. */
  readonly personality?: string | undefined;
  /** Who made it. */
  readonly by: string;
  /**
   * "fast" reads as Fast mode and any other non-empty value as Expert mode. Without one, the line
   * under the name doesn't mention a mode.
   */
  readonly mode?: string | undefined;
  readonly paused?: boolean | undefined;
  readonly expiresAt?: number | undefined;
  /** The one that was picked for it. */
  readonly face?: string | undefined;
  readonly routines?: readonly BotRoutine[] | undefined;
  /** Further sections, such as its model. */
  readonly sections?: ReactNode;
  /**
   * Only those whose url passes isWebAddress are shown as links; the rest are left out without a
   * word.
   */
  readonly previews: readonly BotPreview[];
  /** Nothing while they are being loaded. */
  readonly memory?: readonly BotNote[] | undefined;
  /**
   * Enough by itself to bring up the memory section, even when there are no notes and no onForget.
   */
  readonly memoryProblem?: string | undefined;
  readonly files?: readonly BotFile[] | undefined;
  /**
   * Shown only together with onShowFiles, since the files section hangs on that callback and not
   * on files or their problem.
   */
  readonly filesProblem?: string | undefined;
  /** When the loan of the person's screen ends, while there is one. */
  readonly lentUntil?: number | undefined;
  readonly onFace?: ((face: string) => void) | undefined;
  readonly onMessage?: Action | undefined;
  readonly onEdit?: Action | undefined;
  readonly onShare?: Action | undefined;
  readonly onRemix?: ((job: string) => Promise<unknown>) | undefined;
  /**
   * Called with true to lend the screen and with false to take it back.
   */
  readonly onLendScreen?: ((on: boolean) => Promise<unknown>) | undefined;
  readonly onOpenComputer?: (() => void) | undefined;
  readonly onDownloadAll?: Action | undefined;
  /**
   * Called only once the person has confirmed in the dialog.
   */
  readonly onDismiss?: (() => void) | undefined;
  readonly onRoutinePause?: ((id: string, paused: boolean) => Promise<unknown>) | undefined;
  readonly onRoutineDelete?: ((id: string) => Promise<unknown>) | undefined;
  readonly onForget?: ((id?: string) => Promise<unknown>) | undefined;
  readonly onShowFiles?: (() => void) | undefined;
  readonly onDownload?: ((path: string) => Promise<unknown>) | undefined;
};

/**
 * The whole props object goes to lineOf, About and Actions, and each takes what it needs. The card
 * itself is the scrolling box, held to the height of the window less 2rem, so a long job or many
 * sections stay within reach.
 */
export function BotCard(props: BotCardProps) {
  const { id, name, mood, face, onFace } = props;
  // mood is spread in only when it is set, so the key is absent rather than present with
  // undefined.
  const member: MemberLook = { name, bot: true, seed: id, ...(mood && { mood }) };
  return (
    <div
      data-slot="bot-card"
      // A scrollbar would cut off the banner.
      className="fade-below max-h-[calc(100dvh-2rem)] overflow-y-auto overscroll-contain [scrollbar-width:none]"
    >
      <ProfileCard
        member={member}
        lines={[lineOf(props)]}
        avatar={onFace && <FaceButton member={member} face={face} onFace={onFace} />}
        about={<About {...props} />}
      >
        <Actions {...props} />
      </ProfileCard>
    </div>
  );
}

/**
 * Pieces that don't apply are falsy and fall out before the join. A paused bot by Ann with mode
 * "fast" and no expiry reads "Made by Ann · Fast mode · Paused".
 */
function lineOf({ by, mode, paused, expiresAt }: BotCardProps): string {
  const pieces = [
    `Made by ${by}`,
    mode && (mode === 'fast' ? 'Fast mode' : 'Expert mode'),
    paused && 'Paused',
    expiresAt && `Leaves ${shortDateTime(expiresAt)}`,
  ];
  return pieces.filter(Boolean).join(' · ');
}

type FaceButtonProps = {
  member: MemberLook;
  face: string | undefined;
  onFace: (face: string) => void;
};

/**
 * face only tells the picker what is chosen now; the avatar is drawn from member. The button holds
 * nothing but pictures, so it needs the aria-label, and it is relative so that the pencil can sit
 * on its corner.
 */
const FaceButton = ({ member, face, onFace }: FaceButtonProps) => (
  <BotFacePicker value={face} onPick={onFace}>
    <button type="button" aria-label="Change its face" className="relative rounded-full">
      <MemberAvatar member={member} live className="size-16" />
      <span className="absolute -end-0.5 -bottom-0.5 grid size-5.5 place-items-center rounded-full bg-popover text-muted-foreground inset-ring inset-ring-edge">
        <Pencil className="size-2.75" />
      </span>
    </button>
  </BotFacePicker>
);

/**
 * Job and tone are cut to a few lines, and their title attribute holds the full text. The routines
 * test turns the length into a boolean, because React would print a bare 0 for an empty list.
 */
function About(props: BotCardProps) {
  const { prompt, personality, routines, sections, previews } = props;
  const { memory, onForget, files, onShowFiles } = props;
  // Filtered before drawing, so that an address which fails the check never becomes a href, and so
  // that the list is left out when none remain.
  const apps = previews.filter(({ url }) => isWebAddress(url));
  // An empty memory array is truthy, so a bot with no notes still gets its memory section;
  // undefined with onForget shows it too, while notes are loading. The outer condition of that
  // block repeats the inner ones joined by or: a new reason to show memory or files has to be
  // added in both places, or it has no effect.
  return (
    <>
      <ProfileSection label="Job">
        <span title={prompt} className="line-clamp-4 whitespace-pre-line">
          {prompt}
        </span>
      </ProfileSection>
      {personality && (
        <ProfileSection label="Tone">
          <span title={personality} className="line-clamp-3 whitespace-pre-line">
            {personality}
          </span>
        </ProfileSection>
      )}
      {!!routines?.length && (
        <BotRoutines
          routines={routines}
          onPause={props.onRoutinePause}
          onDelete={props.onRoutineDelete}
        />
      )}
      {sections}
      {apps.length > 0 && (
        <ul className="grid grid-cols-1 justify-items-start gap-1.5 text-note">
          {apps.map(({ url, title }) => (
            <li key={url} className="flex max-w-full">
              <a
                href={url}
                target="_blank"
                rel="noreferrer"
                className="flex min-w-0 items-center gap-2 rounded-xs font-medium text-primary underline-offset-3 hover:underline"
              >
                <ExternalLink className="size-3.5 shrink-0" />
                <span dir="auto" className="truncate">
                  {title || url}
                </span>
              </a>
            </li>
          ))}
        </ul>
      )}
      {(memory || props.memoryProblem || onForget || onShowFiles) && (
        <div className="grid grid-cols-1 gap-1.5">
          {(memory || props.memoryProblem || onForget) && (
            <BotMemory notes={memory} problem={props.memoryProblem} onForget={onForget} />
          )}
          {onShowFiles && (
            <BotFiles
              files={files}
              problem={props.filesProblem}
              onOpen={onShowFiles}
              onDownload={props.onDownload}
            />
          )}
        </div>
      )}
    </>
  );
}

/** Two to a row; one that stands alone there fills it. */
const HALF = 'flex-[1_0_calc(50%-4px)]';

/**
 * Two buttons with a basis of 50% less 4px leave 8px between them in a row, and a lone one grows
 * to the full width. This needs a wrapping flex container, which has to come from ProfileCard, as
 * a fragment is returned here.
 */
function Actions(props: BotCardProps) {
  const { name, lentUntil, onMessage, onEdit, onShare, onRemix, onLendScreen } = props;
  const { onOpenComputer, onDownloadAll, onDismiss } = props;
  // Ties the lend button to the paragraph that explains it, through aria-describedby. Both hang on
  // onLendScreen, so the id never points at nothing.
  const lending = useId();
  // lentUntil turns the lend button round as a whole: its words, its width, the value it sends,
  // and whether it carries a data-agent-confirm text, which only lending does. It isn't compared
  // with the clock here, so the parent has to clear it when the loan ends. The 30 minutes are
  // fixed words and must match what the callback grants. In the footer, the empty span keeps
  // Dismiss at the end when there is no download, and the 1rem of extra width makes up for the two
  // negative side margins.
  return (
    <>
      {onMessage && (
        <PendingButton icon={MessageCircle} onClick={onMessage} className={HALF}>
          Message
        </PendingButton>
      )}
      {onEdit && (
        <PendingButton icon={Pencil} variant="outline" onClick={onEdit} className={HALF}>
          Edit
        </PendingButton>
      )}
      {onShare && (
        <PendingButton
          icon={Share2}
          variant="outline"
          data-agent-confirm={`Makes a link that hands out copies of ${name}`}
          onClick={onShare}
          className={HALF}
        >
          Copy share link
        </PendingButton>
      )}
      {onRemix && <Remix name={name} onRemix={onRemix} className={HALF} />}
      {onLendScreen && (
        <PendingButton
          icon={Monitor}
          variant="outline"
          data-agent-confirm={
            lentUntil
              ? undefined
              : `Lets ${name} use your screen for 30 minutes, when anyone asks it to`
          }
          aria-describedby={lending}
          onClick={() => onLendScreen(!lentUntil)}
          className={
            lentUntil
              ? 'h-auto min-h-7 w-full whitespace-normal py-1 *:[span]:whitespace-normal'
              : HALF
          }
        >
          {lentUntil ? `Take back my screen (lent until ${time(lentUntil)})` : 'Lend my screen'}
        </PendingButton>
      )}
      {onOpenComputer && (
        <Button size="sm" variant="outline" onClick={onOpenComputer} className={HALF}>
          <MonitorCog className="size-3.5" />
          Computer
        </Button>
      )}
      {onLendScreen && (
        <p id={lending} className="w-full text-pretty text-caption text-muted-foreground">
          {lentUntil ? 'Until then' : 'On a lent screen, for 30 minutes'}, whoever writes to {name}{' '}
          may have it look and press there. You are asked before anything stays or reaches others.
        </p>
      )}
      {(onDownloadAll || onDismiss) && (
        <div className="-mx-2 -mb-2 flex w-[calc(100%+1rem)] items-center justify-between border-t pt-2">
          {onDownloadAll ? (
            <PendingButton icon={Download} variant="ghost" onClick={onDownloadAll}>
              Download source
            </PendingButton>
          ) : (
            <span />
          )}
          {onDismiss && <Dismiss name={name} onDismiss={onDismiss} />}
        </div>
      )}
    </>
  );
}

/**
 * The trigger only opens the dialog, and Cancel calls nothing, so the callback runs from the
 * destructive action alone. That click is wrapped so that its event isn't passed to onDismiss. The
 * consequences are written out twice, in the description and in data-agent-confirm, and have to be
 * kept alike.
 */
const Dismiss = ({ name, onDismiss }: { name: string; onDismiss: () => void }) => (
  <AlertDialog>
    <AlertDialogTrigger
      render={
        <Button size="sm" variant="ghost" className="text-destructive hover:text-destructive" />
      }
    >
      Dismiss
    </AlertDialogTrigger>
    <AlertDialogContent>
      <AlertDialogHeader>
        <AlertDialogTitle>Dismiss {name}?</AlertDialogTitle>
        <AlertDialogDescription>
          It leaves the channel, and its sandbox, files and previews are deleted. This can't be
          undone.
        </AlertDialogDescription>
      </AlertDialogHeader>
      <AlertDialogFooter>
        <AlertDialogCancel>Cancel</AlertDialogCancel>
        <AlertDialogAction
          variant="destructive"
          data-agent-confirm={`Dismisses ${name}: it leaves the channel, and its sandbox, files and previews are deleted.`}
          onClick={() => onDismiss()}
        >
          Dismiss
        </AlertDialogAction>
      </AlertDialogFooter>
    </AlertDialogContent>
  </AlertDialog>
);
