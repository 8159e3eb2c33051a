import { type ComponentProps, createContext, use } from 'react';
import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';

/** Finds the names of those who can be called in the conversation. */
export const MentionPattern = createContext<RegExp | undefined>(undefined);

/** A message's text with the names of its conversation. */
export const LineText = (props: Omit<ComponentProps<typeof MessageText>, 'mention'>) => (
  <MessageText {...props} mention={use(MentionPattern)} />
);
