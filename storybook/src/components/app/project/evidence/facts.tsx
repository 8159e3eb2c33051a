/*
 * Lays out `dt` and `dd` pairs in two columns, with the terms muted.
 */
import type { ReactNode } from 'react';

export const Facts = ({ children }: { readonly children: ReactNode }) => (
  <dl className="wrap-anywhere grid grid-cols-[fit-content(45%)_minmax(0,1fr)] gap-x-6 gap-y-1.5 text-note [&_dt]:text-muted-foreground">
    {children}
  </dl>
);
