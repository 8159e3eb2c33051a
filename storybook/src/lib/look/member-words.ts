import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

/** What finds somebody in a list. */
export const memberWords = ({ name, alias }: MemberLook) => ({
  label: name,
  ...(alias !== undefined && { keywords: [alias] }),
});
