import type { ReactNode } from 'react';

type Children<PartState> = ReactNode | ((state: PartState) => ReactNode);

/**
 * An author's children with what the kit puts behind them. They are a function only if the author's are:
 * a part whose state nobody reads has none to work out.
 */
export const followedBy = <PartState,>(
  children: Children<PartState>,
  last: ReactNode,
): Children<PartState> =>
  typeof children === 'function' ? (
    (state) => (
      <>
        {children(state)}
        {last}
      </>
    )
  ) : (
    <>
      {children}
      {last}
    </>
  );
