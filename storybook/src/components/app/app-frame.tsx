import type { ReactNode } from 'react';

/** The whole window below its title bar; with `flush`, up to its top edge. */
export function AppFrame({ flush, children }: { flush: boolean; children: ReactNode }) {
  return (
    <div className={`fixed inset-x-0 bottom-0 isolate ${flush ? 'top-0' : 'top-10'}`}>
      {children}
    </div>
  );
}
