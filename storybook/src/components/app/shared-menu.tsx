import { type ReactNode, useState } from 'react';
import { DropdownMenu, DropdownMenuContent } from '#storybook/src/components/ui/dropdown-menu.tsx';
import { createPopupController } from '#weftkit/core/foundation/popups/popup/popup-controller.ts';

/**
 * One menu for all rows of a long list: hundreds of them would each have to carry one.
 *
 * ```tsx
 * const [menu, openMenu] = useSharedMenu((ticket: Ticket) => <DropdownMenuItem>{ticket.title}</DropdownMenuItem>);
 * <button onClick={(press) => openMenu(ticket, press.currentTarget)} />
 * {menu}
 * ```
 */
export function useSharedMenu<Subject>(
  items: (subject: Subject) => ReactNode,
  content?: { align?: 'start' | 'end' },
) {
  const [controller] = useState(createPopupController);
  const [open] = useState(
    () => (subject: Subject, anchor: Element) => void controller.open({ anchor, payload: subject }),
  );
  const menu = (
    <DropdownMenu controller={controller}>
      <DropdownMenuContent {...content}>
        {({ payload }) => (payload === undefined ? null : items(payload as Subject))}
      </DropdownMenuContent>
    </DropdownMenu>
  );
  return [menu, open] as const;
}
