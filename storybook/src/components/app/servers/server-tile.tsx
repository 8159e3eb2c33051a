/*
 * Draws a small square-cornered tile for a server. An image goes in when `icon` is a non-empty
 * string; otherwise the initials of the name stand there. Their colour comes from the id, not the
 * name, so renaming a server doesn't change it.
 */
import { tinted } from '#storybook/src/components/app/people/member-avatar.tsx';
import { Avatar, AvatarFallback, AvatarImage } from '#storybook/src/components/ui/avatar.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { initials } from '#storybook/src/lib/look/initials.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';

type ServerTileProps = {
  readonly server: { readonly id: string; readonly name: string; readonly icon?: string | null };
  readonly className?: string | undefined;
};

/** A server's picture, or its initials. People are round, servers aren't. */
export const ServerTile = ({ server: { id, name, icon }, className }: ServerTileProps) => (
  <Avatar className={cn('size-6 rounded-[28%]', className)}>
    {icon && <AvatarImage src={icon} />}
    <AvatarFallback className="text-foreground" style={tinted(tint(id))}>
      {initials(name)}
    </AvatarFallback>
  </Avatar>
);
