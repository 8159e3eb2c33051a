/*
 * Draws a server's picture over a fallback, which is either its icon or its initials. The fallback
 * is passed along even when there is an image address, so that something can stand there if the
 * picture doesn't load.
 */
import { MessageCircle } from 'lucide-react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { Avatar, AvatarFallback, AvatarImage } from '#storybook/src/components/ui/avatar.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

export type ServerLook = {
  /** The address of its picture. */
  image?: string | null | undefined;
  /**
   * Counts only if it has an `icon`. Then it takes the place of the initials, and `tint` isn't
   * applied.
   */
  mark?: Mark | null | undefined;
  /**
   * Shown when there is no icon; without initials either, the fallback is empty.
   */
  initials?: string | undefined;
  /** The ground of its initials. */
  tint?: string | undefined;
};

type ServerFaceProps = { server: ServerLook; className?: string };

/** A server in a small square. */
export const ServerFace = ({
  server: { image, mark, initials, tint },
  className,
}: ServerFaceProps) => (
  <Avatar size="sm" className={cn('rounded-[28%]', className)}>
    {image && <AvatarImage src={image} />}
    <AvatarFallback
      style={{ background: mark?.icon ? undefined : tint }}
      className="bg-transparent font-semibold text-[42cqw] text-inherit leading-none"
    >
      {mark?.icon ? (
        <MarkIcon mark={mark} fallback={MessageCircle} className="size-[55cqw]" />
      ) : (
        initials
      )}
    </AvatarFallback>
  </Avatar>
);
