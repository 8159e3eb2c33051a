import { type ReactNode, useLayoutEffect } from 'react';
import { cn } from '#storybook/src/lib/cn.ts';

type DawnSheetProps = {
  /** Keeps its height, whatever comes and goes on it. */
  readonly tall?: boolean | undefined;
  readonly children: ReactNode;
};

/** A sheet of paper in the morning light: what somebody sees before they are in. */
export function DawnSheet({ tall = false, children }: DawnSheetProps) {
  useLayoutEffect(() => {
    // Rules that look for the sheet from above would have to search all that is ever drawn.
    document.body.dataset.lit = '';
    return () => {
      delete document.body.dataset.lit;
    };
  }, []);
  return (
    <main data-dawn="" className="flex h-full overflow-y-auto px-4 pt-6 pb-[min(4rem,8vh)]">
      <div
        className={cn(
          'm-auto flex w-full max-w-113 flex-col **:data-[slot=field-description]:text-caption rounded-sheet bg-background px-5 pt-7 pb-5 shadow-dialog sm:px-9 sm:pt-9',
          tall && 'h-160 max-h-full',
        )}
      >
        {children}
      </div>
    </main>
  );
}

type SheetTitleProps = { readonly title: ReactNode; readonly children?: ReactNode };

export const SheetTitle = ({ title, children }: SheetTitleProps) => (
  <header className="mb-6">
    <h1 className="wrap-anywhere text-balance font-semibold text-welcome">{title}</h1>
    {children && (
      <p className="wrap-anywhere mt-1.5 text-pretty text-muted-foreground text-read">{children}</p>
    )}
  </header>
);
