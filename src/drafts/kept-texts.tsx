import { type ReactNode, useMemo } from 'react';
import { unsavedTextsOf } from '#src/drafts/unsaved-texts.ts';
import { UnsavedTextsContext } from '#storybook/src/components/app/use-unsaved-text.ts';

type KeptTextsProps = {
  /** The id of what they are about. */
  of: string;
  children: ReactNode;
};

/** What is typed into the fields within outlasts the program's end, until it is saved or given up. */
export function KeptTexts({ of, children }: KeptTextsProps) {
  const unsaved = useMemo(() => unsavedTextsOf(of), [of]);
  return <UnsavedTextsContext value={unsaved}>{children}</UnsavedTextsContext>;
}
