import { MessageCircle } from 'lucide-react';
import { MarkIcon } from '#storybook/src/components/app/mark-picker/mark-icon.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import type { Mark } from '#storybook/src/lib/marks.ts';

export type ServerLook = {
  /** The address of its picture. */
  image?: string | null | undefined;
  mark?: Mark | null | undefined;
  initials?: string | undefined;
  tint?: string | undefined;
};

/** The ground of its initials. A picture or a picked icon needs none. */
export const serverTint = ({ image, mark, tint }: ServerLook) =>
  image || mark?.icon ? undefined : tint;

/** A server in a small square. */
export const ServerFace = ({ server, className }: { server: ServerLook; className?: string }) => (
  <span
    aria-hidden="true"
    style={{ backgroundColor: serverTint(server) }}
    className={cn(
      '@container grid size-6 shrink-0 place-items-center overflow-hidden rounded-[28%]',
      className,
    )}
  >
    <Look {...server} />
  </span>
);

function Look({ image, mark, initials }: ServerLook) {
  if (image) return <img src={image} alt="" draggable={false} className="size-full object-cover" />;
  if (mark?.icon) return <MarkIcon mark={mark} fallback={MessageCircle} className="size-[55cqw]" />;
  return <span className="font-semibold text-[42cqw] leading-none">{initials}</span>;
}
