import { MessageText } from '#storybook/src/components/app/message/message-text.tsx';

/** Stands where the editor will be. */
export const StoredText = ({ text }: { text: string }) => (
  <div aria-busy="true" className="min-h-16">
    <MessageText text={text} />
  </div>
);
