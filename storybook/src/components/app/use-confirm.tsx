import { type ReactNode, useState } from 'react';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#storybook/src/components/ui/alert-dialog.tsx';

type Question = {
  title: string;
  /** What changes while it is open has to stand in a component of its own. */
  body: ReactNode;
  action: string;
  run: () => void;
};

/**
 * Asks before something happens. The caller draws `element`.
 *
 * ```tsx
 * const { confirm, element } = useConfirm();
 * confirm({ title: 'Empty the shed?', body: 'It all goes.', action: 'Empty', run: empty });
 * ```
 */
export function useConfirm() {
  const [question, setQuestion] = useState<Question>();
  const [open, setOpen] = useState(false);
  return {
    confirm(next: Question) {
      setQuestion(next);
      setOpen(true);
    },
    element: question && (
      <AlertDialog open={open} onOpenChange={setOpen}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle>{question.title}</AlertDialogTitle>
            <AlertDialogDescription render={<div />}>{question.body}</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AlertDialogCancel>Cancel</AlertDialogCancel>
            <AlertDialogAction data-agent-confirm={question.title} onClick={question.run}>
              {question.action}
            </AlertDialogAction>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
    ),
  };
}
