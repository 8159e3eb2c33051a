/*
 * Shows widgets that mostly display something: files, signs of progress, placeholders, bubbles,
 * markers and a table. Each entry of `examples` is a component without props. Nearly all are plain
 * markup with fixed contents; the exception is `Rolling`, which keeps a count and an open flag so
 * that its number and its hidden part have changes to show. The hold button answers with a toast,
 * which needs a toaster mounted elsewhere on the page.
 */
import { FileText, Hash, X } from 'lucide-react';
import { useState } from 'react';
import {
  Attachment,
  AttachmentAction,
  AttachmentActions,
  AttachmentContent,
  AttachmentDescription,
  AttachmentGroup,
  AttachmentMedia,
  AttachmentTitle,
  AttachmentTrigger,
} from '#storybook/src/components/ui/attachment.tsx';
import { Bubble, BubbleContent } from '#storybook/src/components/ui/bubble.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Disclosure } from '#storybook/src/components/ui/disclosure.tsx';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';
import { Marker, MarkerContent, MarkerIcon } from '#storybook/src/components/ui/marker.tsx';
import { Progress } from '#storybook/src/components/ui/progress.tsx';
import { Reveal } from '#storybook/src/components/ui/reveal.tsx';
import { RollingNumber } from '#storybook/src/components/ui/rolling-number.tsx';
import { Skeleton } from '#storybook/src/components/ui/skeleton.tsx';
import { Spinner } from '#storybook/src/components/ui/spinner.tsx';
import {
  Table,
  TableBody,
  TableCell,
  TableHead,
  TableHeader,
  TableRow,
} from '#storybook/src/components/ui/table.tsx';
import { UnreadDot } from '#storybook/src/components/ui/unread-dot.tsx';
import { toast } from '#storybook/src/lib/toast.ts';
import type { Examples } from '#storybook/widgets/example.ts';

/**
 * Stands apart from the object below because it uses hooks, and is handed over there as a
 * component. The two states are independent: changing the number leaves the hidden part as it was.
 */
function Rolling() {
  // Each press sets the count of the current render plus or minus one. There is no lower limit:
  // from 5, six presses on "Fewer" lead to -1, so the rolling number also has to cope with a sign.
  const [count, setCount] = useState(5);
  // Drives both `aria-expanded` on the button and `show` on the reveal, so what is announced and
  // what is seen can't drift apart.
  const [open, setOpen] = useState(false);
  return (
    <div className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="outline" size="sm" onClick={() => setCount(count - 1)}>
          Fewer
        </Button>
        <RollingNumber value={count} className="w-8 text-center" />
        <Button variant="outline" size="sm" onClick={() => setCount(count + 1)}>
          More
        </Button>
        <Button variant="outline" size="sm" aria-expanded={open} onClick={() => setOpen(!open)}>
          Details
        </Button>
      </div>
      <Reveal show={open}>
        <Button variant="secondary">What was hidden</Button>
      </Reveal>
    </div>
  );
}

/**
 * Among the entries without notes of their own, the busy one shows `Progress` with a value and
 * without one. The bubbles derive their variety from the index: odd ones sit at the end, and those
 * divisible by three are rendered as buttons. So "default" (0) is a button at the start, "tinted"
 * (3) a button at the end, and "muted" (2) plain at the start. `as const` keeps the variant names
 * as literal types, which a plain string array would lose.
 */
export const examples: Examples = {
  // One file in the default state, one uploading and one with an error, then five upright ones in
  // a group. The remove and open controls hold no readable text, so each carries an `aria-label`
  // with the file's name. Only files that can be opened have a trigger: the uploading and the
  // failed one have none. The names in the group serve as keys and must differ.
  Files: () => (
    <div className="grid grid-cols-1 gap-1.5">
      <Attachment>
        <AttachmentMedia>
          <FileText />
        </AttachmentMedia>
        <AttachmentContent>
          <AttachmentTitle>tool-list.csv</AttachmentTitle>
          <AttachmentDescription>18 KB</AttachmentDescription>
        </AttachmentContent>
        <AttachmentActions>
          <AttachmentAction aria-label="Remove tool-list.csv">
            <X />
          </AttachmentAction>
        </AttachmentActions>
        <AttachmentTrigger aria-label="Open tool-list.csv" />
      </Attachment>
      <Attachment state="uploading">
        <AttachmentMedia>
          <Spinner />
        </AttachmentMedia>
        <AttachmentContent>
          <AttachmentTitle>bandsaw-tyres.mov</AttachmentTitle>
          <AttachmentDescription>Uploading, 62%</AttachmentDescription>
        </AttachmentContent>
      </Attachment>
      <Attachment state="error" size="sm">
        <AttachmentMedia>
          <FileText />
        </AttachmentMedia>
        <AttachmentContent>
          <AttachmentTitle>plans.zip</AttachmentTitle>
          <AttachmentDescription>Too large. 25 MB is the most.</AttachmentDescription>
        </AttachmentContent>
      </Attachment>
      <AttachmentGroup>
        {['one', 'two', 'three', 'four', 'five'].map((name) => (
          <Attachment key={name} orientation="vertical">
            <AttachmentMedia>
              <FileText />
            </AttachmentMedia>
            <AttachmentContent>
              <AttachmentTitle>{name}.pdf</AttachmentTitle>
            </AttachmentContent>
            <AttachmentTrigger aria-label={`Open ${name}.pdf`} />
          </Attachment>
        ))}
      </AttachmentGroup>
    </div>
  ),

  'Busy, unread, held': () => (
    <div className="flex flex-wrap items-center gap-4">
      <Spinner />
      <UnreadDot />
      <UnreadDot mention label="2 mentions" />
      <HoldButton variant="destructive" onHold={() => toast('Gone')}>
        Hold to leave
      </HoldButton>
      <Progress aria-label="Uploading" value={62} />
      <Progress aria-label="Getting ready" />
    </div>
  ),

  'Rolling number and reveal': Rolling,

  // The bars are sized in fractions of their column. `flex-1` gives that column the width left
  // beside the circle; the empty bars have no content that could give it one.
  Skeleton: () => (
    <div className="flex items-center gap-2.5">
      <Skeleton className="size-10 rounded-full" />
      <div className="grid flex-1 gap-2">
        <Skeleton className="h-3 w-2/5" />
        <Skeleton className="h-3 w-4/5" />
      </div>
    </div>
  ),

  // The label is what can be read while it is closed; the children are what opening adds.
  Disclosure: () => (
    <Disclosure label="What the bot did">It read the channel, and wrote the tool list.</Disclosure>
  ),

  'Bubble and marker': () => (
    <div className="grid grid-cols-1 gap-2.5">
      {(['default', 'secondary', 'muted', 'tinted', 'outline', 'destructive'] as const).map(
        (variant, index) => (
          <Bubble key={variant} variant={variant} align={index % 2 ? 'end' : 'start'}>
            <BubbleContent render={index % 3 ? undefined : <button type="button" />}>
              The vice sticks again.
            </BubbleContent>
          </Bubble>
        ),
      )}
      <Marker>
        <MarkerIcon>
          <Hash />
        </MarkerIcon>
        <MarkerContent>Maud Okafor renamed the channel</MarkerContent>
      </Marker>
      <Marker variant="separator">
        <MarkerContent>Today</MarkerContent>
      </Marker>
    </div>
  ),

  // One row is marked by `data-state="selected"` and the other is not, so both looks can be
  // compared. The mark is fixed; pressing a row changes nothing here.
  Table: () => (
    <Table>
      <TableHeader>
        <TableRow>
          <TableHead>Tool</TableHead>
          <TableHead>Where</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        <TableRow data-state="selected">
          <TableCell>Band saw</TableCell>
          <TableCell>Bench 3</TableCell>
        </TableRow>
        <TableRow>
          <TableCell>Block plane</TableCell>
          <TableCell>Shelf</TableCell>
        </TableRow>
      </TableBody>
    </Table>
  ),
};
