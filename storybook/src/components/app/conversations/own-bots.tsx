/*
 * Lists a person's own bots in the sidebar, each with its avatar, its name and where it lives;
 * pressing one hands its `id` to the caller.
 */
import { MemberAvatar } from '#storybook/src/components/app/people/member-avatar.tsx';
import {
  SidebarGroup,
  SidebarGroupLabel,
  SidebarMenu,
  SidebarMenuButton,
} from '#storybook/src/components/ui/sidebar/sidebar.tsx';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type OwnBotsProps = {
  readonly bots: readonly {
    readonly id: string;
    readonly member: MemberLook;
    /** Where it lives, in words. */
    readonly where: string;
  }[];
  /**
   * Gets the `id` of the entry, which is also its key and so has to be unique in `bots`.
   */
  readonly onBot: (id: string) => void;
};

/**
 * Without bots the heading goes too. The comparison with 0 matters: a bare `bots.length` would
 * make React draw the number 0.
 */
export const OwnBots = ({ bots, onBot }: OwnBotsProps) =>
  bots.length > 0 && (
    <SidebarGroup>
      <SidebarGroupLabel>Your bots</SidebarGroupLabel>
      <SidebarMenu>
        {bots.map(({ id, member, where }) => (
          <li key={id} className="min-w-0">
            <SidebarMenuButton onClick={() => onBot(id)} className="h-11 gap-2.25">
              <MemberAvatar member={member} className="size-5.5" />
              <span className="grid min-w-0 flex-1">
                <span dir="auto" className="truncate">
                  {member.name}
                </span>
                <span
                  dir="auto"
                  className="truncate font-normal text-caption text-muted-foreground"
                >
                  {where}
                </span>
              </span>
            </SidebarMenuButton>
          </li>
        ))}
      </SidebarMenu>
    </SidebarGroup>
  );
