/*
 * Chooses the small picture that stands in front of a reference. A member's face is tried first,
 * then the mark of the thing, with an icon for its kind to fall back on. All of these get the same
 * size classes, measured in em, so the picture grows and shrinks with the text around it.
 */
import {
  AppWindow,
  File,
  FileCode,
  FolderKanban,
  Hash,
  Link,
  type LucideIcon,
  MessageCircle,
  MessagesSquare,
  Sparkle,
  SquareKanban,
  Tag,
  User,
} from 'lucide-react';
import { isReferenceKind, type ReferenceKind } from '#common/texts/references.ts';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { tinted } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Picture } from '#storybook/src/components/ui/picture.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

/**
 * The record type demands an entry for each known kind, so adding a kind without an icon fails the
 * type check.
 */
export const REFERENCE_ICONS: Record<ReferenceKind, LucideIcon> = {
  person: User,
  bot: Sparkle,
  channel: Hash,
  chat: MessageCircle,
  thread: MessagesSquare,
  card: SquareKanban,
  project: FolderKanban,
  tag: Tag,
  file: File,
  code: FileCode,
  app: AppWindow,
};

type ReferenceIconProps = {
  /**
   * A plain string, as a text may hold a kind that isn't known.
   */
  kind: string;
  member?: MemberLook | undefined;
  mark?: Mark | null | undefined;
  className?: string | undefined;
};

/** The face of a person or bot, or the icon of anything else. As high as the text beside it. */
export function ReferenceIcon({ kind, member, mark, className = '' }: ReferenceIconProps) {
  const size = `size-[1em] shrink-0 ${className}`;
  // Comes before the look at the kind: a member marked as a bot gets its avatar whatever the kind
  // says. The name is the seed where none is set.
  if (member?.bot) return <BotAvatar seed={member.seed ?? member.name} className={size} />;
  // For other kinds a member is passed over, and the mark or icon is drawn instead.
  if (member && (kind === 'person' || kind === 'bot')) {
    return <Face member={member} className={size} />;
  }
  // An unknown kind has no entry in the table, so it gets the link icon.
  const fallback = isReferenceKind(kind) ? REFERENCE_ICONS[kind] : Link;
  return <MarkIcon mark={mark} fallback={fallback} className={size} />;
}

/**
 * Shows the image if there is one, otherwise the initials at half the text size. They are
 * positioned absolutely, so long initials can't widen the circle; what sticks out is clipped.
 */
function Face({ member, className }: { member: MemberLook; className: string }) {
  return (
    <span
      aria-hidden="true"
      className={`relative overflow-hidden rounded-full bg-muted ${className}`}
      style={member.tint ? tinted(member.tint) : undefined}
    >
      {member.image ? (
        <Picture src={member.image} alt="" className="size-full object-cover" />
      ) : (
        <span className="absolute inset-0 grid place-items-center text-[0.5em] leading-none">
          {member.initials}
        </span>
      )}
    </span>
  );
}
