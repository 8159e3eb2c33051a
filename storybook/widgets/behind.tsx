/*
 * Mounts a dialog only while it is open and hands it the way to close, so its own state starts
 * afresh each time.
 */
import { type ReactNode, useState } from 'react';
import { Button } from '#storybook/src/components/ui/button.tsx';

/** A dialog behind the button that opens it. */
export function Behind({
  label,
  children,
}: {
  label: string;
  children: (close: () => void) => ReactNode;
}) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button variant="outline" onClick={() => setOpen(true)}>
        {label}
      </Button>
      {open && children(() => setOpen(false))}
    </>
  );
}
