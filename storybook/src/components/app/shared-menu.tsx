import { type MouseEvent, type ReactNode, useRef, useState } from 'react';
import { DropdownMenu, DropdownMenuContent } from '#storybook/src/components/ui/dropdown-menu.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';

/**
 * One menu for all rows of a long list: hundreds of them would each have to carry one.
 *
 * ```tsx
 * const [menu, openMenu] = useSharedMenu((ticket: Ticket) => <DropdownMenuItem>{ticket.title}</DropdownMenuItem>);
 * <button onClick={(press) => openMenu(ticket, press)} />
 * {menu}
 * ```
 */
export function useSharedMenu<Subject>(
  items: (subject: Subject) => ReactNode,
  {
    focusAfter,
    ...content
  }: {
    align?: 'start' | 'end';
    /** Where the focus goes, for a row that may be another element by then. */
    focusAfter?: (subject: Subject) => HTMLElement | null;
  } = {},
) {
  const opened = useRef<Subject>(undefined);
  const [controller] = useState(createPopupController);
  const [open] = useState(() => (subject: Subject, press: MouseEvent<Element>) => {
    const { currentTarget: anchor, detail } = press;
    opened.current = subject;
    // Who came with the mouse has chosen nothing yet, and begins nowhere.
    void controller.open({ anchor, payload: subject, focus: detail ? 'popup' : 'first' });
  });
  const menu = (
    <DropdownMenu controller={controller}>
      <DropdownMenuContent
        {...content}
        {...(focusAfter && {
          finalFocus: () => (opened.current === undefined ? null : focusAfter(opened.current)),
        })}
      >
        {({ payload }) => (payload === undefined ? null : items(payload as Subject))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
  return [menu, open] as const;
}
