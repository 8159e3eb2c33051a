import type { ReactNode } from 'react';

type CallSplitProps = {
  readonly call: ReactNode;
  /** The chat. */
  readonly children: ReactNode;
};

/** A call beside its chat. Where there is no room for both, the chat has it. */
export const CallSplit = ({ call, children }: CallSplitProps) =>
  call ? (
    <div className="@container flex min-h-0 flex-1">
      <div
        data-slot="call-side"
        className="flex min-w-0 flex-1 flex-col [@container_(width<=44rem)]:hidden"
      >
        {call}
      </div>
      <section
        aria-label="Chat"
        className="flex w-96 shrink-0 flex-col border-s [@container_(width<=44rem)]:w-full [@container_(width<=44rem)]:border-s-0"
      >
        {children}
      </section>
    </div>
  ) : (
    children
  );
