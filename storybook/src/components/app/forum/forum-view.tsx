/*
 * Shows the posts of a forum as a list of cards, with a button for new posts, a tag filter and a
 * button for older ones. The chosen tags are first narrowed to those the forum has, then decide
 * which loaded posts are shown. Whether that list is undefined, empty or filled picks between
 * placeholders or the failure, an empty panel, and the cards. Filtering covers just what is
 * loaded, so older posts with a chosen tag appear once onMore has brought them in.
 */
import { MessageCircle, MessagesSquare, Plus } from 'lucide-react';
import { motion } from 'motion/react';
import { type ReactNode, useState } from 'react';
import { Ago } from '#storybook/src/components/app/ago.tsx';
import { EmptyPanel } from '#storybook/src/components/app/empty-panel.tsx';
import { TagPicker } from '#storybook/src/components/app/forum/tag-picker.tsx';
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Badge } from '#storybook/src/components/ui/badge.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { rise } from '#storybook/src/lib/rise.ts';

export type ForumPost = {
  id: string;
  title: string;
  /**
   * Used as React keys on the card, so a tag may not occur twice in one post.
   */
  tags: readonly string[];
  author: MemberLook;
  snippet: string;
  replies: number;
  /** When somebody wrote there last. */
  at: number;
  unread: boolean;
  /**
   * Mutes the card's colours and adds a word at its end; the post can still be opened.
   */
  archived: boolean;
};

type ForumViewProps = {
  /** Stands above the posts. */
  header?: ReactNode;
  tags: readonly string[];
  /** Nothing while they load. */
  posts: readonly ForumPost[] | undefined;
  /** In place of the posts, when they can't be had. */
  failed?: ReactNode;
  /** The one that is open beside the list. */
  activeId?: string | undefined;
  onOpen: (id: string) => void;
  /**
   * Without it, the button for a new post is disabled and the empty panel offers no first post.
   */
  onNewPost?: (() => void) | undefined;
  /**
   * Absent once there is nothing older to load, which is how MoreButton knows that it reached the
   * end.
   */
  onMore?: (() => void) | undefined;
  loadingMore?: boolean;
  /** The tags to show posts of. Without it, the view keeps them itself. */
  filter?: readonly string[];
  /**
   * When given, it is called in place of the view's own state setter. Passing filter without it
   * would leave the picker stuck, as changes would go to state that filter overrides.
   */
  onFilterChange?: (tags: string[]) => void;
};

/** The posts of a forum: each is a conversation of its own. */
export function ForumView({
  header,
  tags,
  posts,
  failed,
  activeId,
  onOpen,
  onNewPost,
  onMore,
  loadingMore = false,
  filter,
  onFilterChange,
}: ForumViewProps) {
  // Takes effect while filter is absent.
  const [own, setOwn] = useState<readonly string[]>([]);
  // Drops tags the forum no longer has. With such a tag still counted, posts would be filtered by
  // something the picker has no button to switch off.
  const selected = (filter ?? own).filter((tag) => tags.includes(tag));
  // One shared tag is enough: with "plans" and "boats" chosen, a post tagged just "boats" shows.
  // Undefined posts stay undefined in both branches, which keeps loading apart from an empty list.
  const shown = selected.length
    ? posts?.filter((post) => post.tags.some((tag) => selected.includes(tag)))
    : posts;
  // The failure takes the place of the placeholders, so it shows just while posts is undefined. If
  // posts are there, a failure passed along with them stays hidden.
  return (
    <>
      {header}
      <div
        data-slot="forum"
        className="flex min-h-0 flex-1 flex-col gap-2 overflow-y-auto px-margin py-3"
      >
        <div className="flex items-start gap-3 pb-1">
          <Button size="sm" disabled={!onNewPost} onClick={() => onNewPost?.()}>
            <Plus />
            New post
          </Button>
          {tags.length > 0 && (
            <>
              <span aria-hidden="true" className="mt-1.25 h-4.5 w-px shrink-0 bg-border" />
              <TagPicker
                tags={tags}
                value={selected}
                onChange={onFilterChange ?? setOwn}
                label="Filter posts by tag"
              />
            </>
          )}
        </div>
        {!shown && (failed || <Placeholders />)}
        {shown?.length === 0 && (
          <NoPosts filtered={selected.length > 0} onFirst={posts?.length ? undefined : onNewPost} />
        )}
        {shown?.map((post, index) => (
          <PostCard
            key={post.id}
            post={post}
            index={index}
            active={post.id === activeId}
            onOpen={onOpen}
          />
        ))}
        {posts && <MoreButton onMore={onMore} loading={loadingMore} />}
      </div>
    </>
  );
}

type PostCardProps = {
  post: ForumPost;
  /**
   * Place in the filtered list, handed to rise for the entrance animation.
   */
  index: number;
  active: boolean;
  onOpen: (id: string) => void;
};

/**
 * The whole card is one button, so its contents are spans and other inline elements: block
 * elements aren't valid inside a button.
 */
function PostCard({ post, index, active, onOpen }: PostCardProps) {
  const { id, title, tags, author, snippet, replies, at, unread, archived } = post;
  // An inactive card gets undefined, not false, for aria-current, which leaves the attribute out.
  // In the avatar, online: false stands after the spread so that it wins over the author's own
  // value.
  return (
    <motion.button
      {...rise(index, 8)}
      type="button"
      aria-current={active || undefined}
      onClick={() => onOpen(id)}
      className={cn(
        'inset-ring inset-ring-edge grid grid-cols-1 shrink-0 justify-items-start gap-1.25 rounded-xl bg-card px-3.5 pt-3 pb-2.75 text-start text-note transition-colors hover:bg-accent active:bg-accent-strong',
        active && 'inset-ring-primary-line bg-primary-soft',
        archived && 'text-muted-foreground',
      )}
    >
      <span className="flex max-w-full items-center gap-2">
        <b dir="auto" className="truncate font-semibold text-read leading-body tracking-[-0.006em]">
          {title}
        </b>
        {unread && <UnreadDot />}
      </span>
      {tags.length > 0 && (
        <span className="flex max-w-full flex-wrap gap-1.25">
          {tags.map((tag) => (
            <Badge key={tag} variant="secondary">
              {tag}
            </Badge>
          ))}
        </span>
      )}
      <span
        dir="auto"
        className="wrap-anywhere line-clamp-2 max-w-measure text-body text-muted-foreground"
      >
        {/* With one of its own, it leaves the direction to what was said. */}
        <b dir="auto" className={cn('font-medium', !archived && 'text-foreground')}>
          {author.name}:
        </b>{' '}
        {snippet}
      </span>
      <span className="flex items-center gap-1.5 text-caption text-muted-foreground tabular-nums">
        <MemberAvatar member={{ ...author, online: false }} className="me-1 size-4.5" />
        <MessageCircle className="-me-px size-3.5" />
        <span className="sr-only">Replies:</span>
        {replies}
        <span>·</span>
        <Ago at={at} />
        {archived && (
          <>
            <span>·</span>
            Archived
          </>
        )}
      </span>
    </motion.button>
  );
}

const Placeholders = () => (
  <div role="status" aria-label="Loading posts" className="grid grid-cols-1 gap-2">
    {[1, 2, 3].map((card) => (
      <Skeleton key={card} className="h-28 rounded-xl" />
    ))}
  </div>
);

type NoPostsProps = { filtered: boolean; onFirst: (() => void) | undefined };

/**
 * A filter that matches nothing asks for other tags, and onFirst is ignored there. Without a
 * filter, the button appears if onFirst is given.
 */
const NoPosts = ({ filtered, onFirst }: NoPostsProps) =>
  filtered ? (
    <EmptyPanel
      icon={<MessagesSquare />}
      title="No posts with those tags"
      description="Pick other tags, or none to see every post."
    />
  ) : (
    <EmptyPanel
      icon={<MessagesSquare />}
      title="No posts yet"
      description="Each post is a conversation of its own, with a title and tags."
      action={
        onFirst && (
          <Button variant="outline" onClick={onFirst}>
            Start the first post
          </Button>
        )
      }
    />
  );

type MoreButtonProps = { onMore: (() => void) | undefined; loading: boolean };

/** It stays while it has the focus, or whoever pressed it for the last page would be lost. */
function MoreButton({ onMore, loading }: MoreButtonProps) {
  // Kept from focus and blur events, and needed past the last page: when onMore goes away, the
  // focused button stays and reads "All posts loaded", then vanishes on blur.
  const [focused, setFocused] = useState(false);
  if (!onMore && !focused) return null;
  // While loading, the button is disabled yet keeps the focus. Otherwise the blur would clear
  // focused, and the button would be gone as soon as onMore is.
  return (
    <Button
      variant="outline"
      size="sm"
      disabled={loading || !onMore}
      focusableWhenDisabled
      onFocus={() => setFocused(true)}
      onBlur={() => setFocused(false)}
      onClick={() => onMore?.()}
      className="self-start"
    >
      {loading && <Spinner />}
      {onMore ? 'Show older posts' : 'All posts loaded'}
    </Button>
  );
}
