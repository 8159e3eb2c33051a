import type { KeyboardEvent, MouseEvent } from 'react';
import type {
  BotAtWork,
  TicketLook,
} from '#storybook/src/components/app/project/tickets/ticket-look.ts';
import { stepFocus } from '#storybook/src/lib/step-focus.ts';

/** What rows and cards do. It stays the same object, or each of them would be drawn again. */
export type RowActions = {
  open(id: string): void;
  openStatus(ticket: TicketLook, press: MouseEvent<Element>): void;
  openAssignee(ticket: TicketLook, press: MouseEvent<Element>): void;
  openChat(bot: BotAtWork): void;
  /** With `range`, all from the one that was picked last. */
  pick(id: string, range: boolean): void;
  /** Tells whether anything was picked. */
  unpick(): boolean;
  canPick(): boolean;
};

const STOPS = '[data-ticket-open]';

/** Keys on the button that opens a ticket. */
export function ticketKeys(id: string, act: RowActions) {
  return (press: KeyboardEvent<HTMLElement>) => {
    const { key, shiftKey, currentTarget } = press;
    if (press.metaKey || press.ctrlKey || press.altKey) return;
    const pane = currentTarget.closest('[data-tickets]');
    if (pane && stepFocus(press, pane, STOPS)) return;
    const pressIn = (selector: string) => {
      currentTarget.closest('[data-ticket]')?.querySelector<HTMLElement>(selector)?.click();
      return true;
    };
    const doIt: Record<string, () => boolean> = {
      a: () => pressIn('[data-ticket-assignee]'),
      s: () => pressIn('[data-ticket-status]'),
      x() {
        if (!act.canPick()) return false;
        act.pick(id, shiftKey);
        return true;
      },
      escape: act.unpick,
    };
    if (doIt[key.toLowerCase()]?.()) press.preventDefault();
  };
}
