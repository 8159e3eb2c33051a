/*
 * Follows somebody from a popover or a hover card into a dialog and out again, and checks that the
 * focus lands on the trigger. Both cases run the same steps and differ only in the parts they
 * render and the gesture that opens them.
 */
import { type ReactNode, useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Dialog, DialogContent, DialogTitle } from '#storybook/src/components/ui/dialog.tsx';
import {
  HoverCard,
  HoverCardContent,
  HoverCardTrigger,
} from '#storybook/src/components/ui/hover-card.tsx';
import {
  Popover,
  PopoverContent,
  PopoverTrigger,
  useClosePopover,
} from '#storybook/src/components/ui/popover.tsx';
import { hover, press, pressKeys } from '#weftkit/testing/gestures.ts';
import { mount } from '#weftkit/testing/mount.tsx';

/**
 * Doesn't know which of the two it stands in: `useClosePopover` finds that out.
 */
function Edit({ onEdit }: { onEdit: () => void }) {
  const close = useClosePopover();
  return (
    <button
      type="button"
      onClick={() => {
        close();
        onEdit();
      }}
    >
      Edit
    </button>
  );
}

/**
 * The button goes away as soon as the dialog opens, so the focus can't simply return to what was
 * pressed.
 */
function Profile({ show }: { show: (edit: ReactNode) => ReactNode }) {
  const [editing, setEditing] = useState(false);
  return (
    <>
      {show(!editing && <Edit onEdit={() => setEditing(true)} />)}
      <Dialog open={editing} onOpenChange={setEditing}>
        <DialogContent>
          <DialogTitle>Edit Wren</DialogTitle>
        </DialogContent>
      </Dialog>
    </>
  );
}

test.each([
  {
    name: 'popover',
    open: press,
    show: (edit: ReactNode) => (
      <Popover>
        <PopoverTrigger>Wren</PopoverTrigger>
        <PopoverContent>{edit}</PopoverContent>
      </Popover>
    ),
  },
  {
    name: 'hover card',
    open: hover,
    // Without a delay, hovering opens it at once. The trigger is rendered as a button so that the
    // test finds it by the same role as the popover's.
    show: (edit: ReactNode) => (
      <HoverCard delay={0}>
        <HoverCardTrigger render={<button type="button" />}>Wren</HoverCardTrigger>
        <HoverCardContent>{edit}</HoverCardContent>
      </HoverCard>
    ),
  },
])('who goes on from a $name comes back to what it was about', async ({ open, show }) => {
  mount(<Profile show={show} />);
  const wren = page.getByRole('button', { name: 'Wren' });
  await open(wren);
  await press(page.getByRole('button', { name: 'Edit' }));
  await expect.element(page.getByRole('dialog', { name: 'Edit Wren' })).toBeVisible();
  await pressKeys('Escape');
  await expect.element(wren).toHaveFocus();
});
