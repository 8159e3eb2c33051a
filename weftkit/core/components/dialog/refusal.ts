import { isDismissal } from '#weftkit/core/foundation/kernel/details.ts';

// What the owner or the dialog beneath decides holds even while an action is running.
const CLOSES_WHILE_PENDING = new Set(['imperative', 'action', 'parent-close']);

/** Whether a dialog refuses to close, and whether that is worth telling. */
export function dialogRefusal(
  reason: string,
  {
    dismissible,
    outsidePress,
    pending,
    beside,
  }: {
    readonly dismissible: boolean;
    /** A press outside may close it. */
    readonly outsidePress: boolean;
    /** The action of one of its buttons is running. */
    readonly pending: boolean;
    /** The page beside it can be used, so a press there isn't about the dialog. */
    readonly beside: boolean;
  },
): 'attempt' | 'silent' | undefined {
  const dismisses = isDismissal(reason);
  const pressesOutside = reason === 'outside-press';
  const refused =
    (pending && !CLOSES_WHILE_PENDING.has(reason)) ||
    (dismisses && (!dismissible || (pressesOutside && !outsidePress)));
  if (!refused) return undefined;
  return dismisses && !(pressesOutside && beside) ? 'attempt' : 'silent';
}
