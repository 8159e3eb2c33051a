import { Check } from 'lucide-react';

/** In the place of a button that isn't needed any more. */
export const DoneMark = ({ children }: { children: string }) => (
  <span className="flex h-7 min-w-0 items-center gap-1.5 px-1 text-note text-success">
    <Check className="size-3.5" />
    <span className="truncate">{children}</span>
  </span>
);
