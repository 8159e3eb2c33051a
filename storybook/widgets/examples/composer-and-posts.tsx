/*
 * Builds three gallery entries from fixed sample data: a message composer, two polls with a poll
 * maker, and a forum. The exported record maps each entry's name to a function that renders it.
 * Callbacks passed to the components are stubs, so voting, sending or opening a post reaches no
 * backend. The open flag in Maker is the one piece of state held here; the rest comes from
 * literals and the clock.
 */
import { Plus, Smile } from 'lucide-react';
import { useState } from 'react';
import type { PollRecord } from '#backend/records/message.ts';
import {
  Composer,
  ComposerButton,
  ComposerCount,
  ComposerField,
  ComposerRow,
  ComposerSend,
} from '#storybook/src/components/app/composer/composer.tsx';
import {
  ComposerAttachment,
  ComposerAttachments,
} from '#storybook/src/components/app/composer/composer-attachments.tsx';
import {
  ComposerOlderBar,
  ComposerReplyBar,
} from '#storybook/src/components/app/composer/composer-bars.tsx';
import { ForumView } from '#storybook/src/components/app/forum/forum-view.tsx';
import { Poll } from '#storybook/src/components/app/poll/poll.tsx';
import { PollMaker } from '#storybook/src/components/app/poll/poll-maker.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import type { Examples } from '#storybook/widgets/example.ts';

const nothing = () => {};
/**
 * Async so that it fits callbacks that return a promise. It resolves at once with undefined and
 * leaves POLL as it was, so a vote does not change the counts passed in.
 */
const done = async () => {};
/**
 * With multi off a voter has one answer, so the counts add up to voters: 3 + 1 = 4. Keep them in
 * step when changing a count. mine is false on both answers, so the viewer starts as someone who
 * has not voted.
 */
const POLL: PollRecord = {
  answers: [
    { text: 'Saturday', count: 3, mine: false },
    { text: 'Sunday, if it rains on Saturday', count: 1, mine: false },
  ],
  multi: false,
  voters: 4,
  closed: false,
};

/**
 * Holds the open flag for PollMaker, because the button that opens it is a sibling. The button can
 * only set the flag to true; closing comes back through onOpenChange, which receives the setter
 * itself.
 */
function Maker() {
  const [open, setOpen] = useState(false);
  return (
    <div className="flex">
      <PollMaker open={open} onOpenChange={setOpen} onStart={done} />
      <Button variant="outline" onClick={() => setOpen(true)}>
        Start a poll
      </Button>
    </div>
  );
}

function Forum() {
  // Spread first in both post literals, so a key written after it wins: post b replaces the two
  // tags with Free alone. The time is taken at each render, 240,000 ms or four minutes back, so
  // the posts look equally recent whenever the gallery is opened.
  const post = {
    tags: ['Free', 'Timber'],
    author: { name: 'Tomasz Wójcik', initials: 'TW' },
    replies: 12,
    at: Date.now() - 240_000,
  };
  return (
    <div className="flex h-110 flex-col">
      <ForumView
        tags={['Free', 'Found', 'Timber']}
        posts={[
          {
            ...post,
            id: 'a',
            title: 'Oak offcuts, up to 60 cm, must go by Friday',
            snippet: 'They are in the blue crate by the side door.',
            unread: true,
            archived: false,
          },
          {
            ...post,
            id: 'b',
            title: 'Kitchen scale, works if you hit it',
            snippet: 'Taken. Thank you, Joe!',
            tags: ['Free'],
            unread: false,
            archived: true,
          },
        ]}
        onOpen={nothing}
        onNewPost={nothing}
        onMore={nothing}
      />
    </div>
  );
}

export const examples: Examples = {
  // The attachments show two states: one upload at 0.4 with only a remove handler, and one failure
  // that can also be retried, whose 48,000,000 bytes are over the 25 MB its error names. The
  // default text repeats a line with its line break four times, giving four lines and an empty
  // fifth. The counter gets fixed numbers, 15,800 of 16,000 with 200 left, and is not tied to what
  // is typed.
  Composer: () => (
    <div>
      <div>
        <ComposerOlderBar open onJump={nothing} />
        <ComposerReplyBar name="Maud Okafor" onCancel={nothing} />
        <Composer attached>
          <ComposerAttachments>
            <ComposerAttachment
              file={{ name: 'shelf.png', type: 'image/png', size: 48_000 }}
              state="uploading"
              progress={0.4}
              onRemove={nothing}
            />
            <ComposerAttachment
              file={{ name: 'film.mov', type: 'video/quicktime', size: 48_000_000 }}
              state="error"
              error="Over the 25 MB limit"
              onRetry={nothing}
              onRemove={nothing}
            />
          </ComposerAttachments>
          <ComposerRow>
            <ComposerButton aria-label="Attach a file">
              <Plus />
            </ComposerButton>
            <ComposerField
              aria-label="Message"
              placeholder="Message #repairs"
              defaultValue={'One more shelf.\n'.repeat(4)}
            />
            <ComposerCount length={15_800} max={16_000} />
            <ComposerButton aria-label="Add an emoji">
              <Smile />
            </ComposerButton>
            <ComposerSend />
          </ComposerRow>
        </Composer>
      </div>
    </div>
  ),
  // The second poll copies POLL and overrides closed, so the first stays open. Being closed, it is
  // given neither a vote nor a close handler.
  Poll: () => (
    <div className="grid grid-cols-1 gap-3">
      <Poll poll={POLL} onVote={done} onClose={done} />
      <Poll poll={{ ...POLL, closed: true }} />
      <Maker />
    </div>
  ),
  Forum,
};
