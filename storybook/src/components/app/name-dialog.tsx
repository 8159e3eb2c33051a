/*
 * Asks for a name, and for a channel's type if wanted, inside a form dialog that runs the save and
 * shows its failure. The text lives in the unsaved-text hook, while a second hook is told when
 * that text is settled. A save settles it first and takes that back if the owner's promise
 * rejects, so the error reaches the form with the name still in the field. Closing discards the
 * draft before the owner hears of it.
 */
import { Hash, Volume2 } from 'lucide-react';
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { FormDialog } from '#storybook/src/components/app/form-dialog.tsx';
import { useUnsavedText } from '#storybook/src/components/app/use-unsaved-text.ts';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { useLostWords } from '#storybook/src/hooks/use-lost-words.ts';

type NamedChannelType = 'text' | 'voice';

type NameDialogProps = {
  readonly title: string;
  readonly description?: string | undefined;
  readonly initial?: string | undefined;
  readonly placeholder?: string | undefined;
  /** What the button says. */
  readonly action: string;
  /** Asks for the type of a channel as well. */
  readonly withType?: boolean | undefined;
  /** No name will do, too. */
  readonly optional?: boolean | undefined;
  /**
   * Counts the raw text, so spaces that are trimmed off on saving use it up too.
   */
  readonly maxLength?: number | undefined;
  /**
   * Gets the trimmed name, which can be empty only where `optional` is set. Without `withType` the
   * type is still passed, as 'text'. A promise that rejects counts as a failed save.
   */
  readonly onSubmit: (name: string, type: NamedChannelType) => unknown;
  readonly onClose: () => void;
};

/** Its text among those that aren't saved yet. */
export const NAME = 'name';

/** Asks for one name. */
export function NameDialog({
  title,
  description,
  initial = '',
  placeholder,
  action,
  withType = false,
  optional = false,
  maxLength,
  onSubmit,
  onClose,
}: NameDialogProps) {
  const [name, setName, { isUnsaved, notice, discard }] = useUnsavedText(NAME, initial);
  const [type, setType] = useState<NamedChannelType>('text');
  // Gets the text only while it differs in the eyes of the unsaved-text hook, so an untouched
  // initial name isn't handed over.
  const settle = useLostWords(isUnsaved ? name : '');

  async function save() {
    // Another dialog may follow in its place.
    settle(true);
    try {
      await onSubmit(name.trim(), type);
    } catch (error) {
      // After a failure the name is unsaved again. The error has to be thrown on, since the form
      // would otherwise take the save for a success.
      settle(false);
      throw error;
    }
  }

  return (
    <FormDialog
      title={title}
      description={description}
      action={action}
      ready={optional || !!name.trim()}
      confirm={[title, name.trim()].filter(Boolean).join(': ')}
      failed="Couldn't save"
      onSubmit={save}
      onClose={() => {
        // Discarding and settling come before the owner's callback, as that may take the dialog
        // away.
        discard();
        settle(true);
        onClose();
      }}
    >
      {(saving) => (
        <>
          {withType && (
            <Tabs value={type} onValueChange={(next) => setType(next as NamedChannelType)}>
              <TabsList aria-label="Channel type" className="w-full *:flex-1">
                <TabsTrigger value="text">
                  <Hash />
                  Text
                </TabsTrigger>
                <TabsTrigger value="voice">
                  <Volume2 />
                  Voice
                </TabsTrigger>
              </TabsList>
            </Tabs>
          )}
          <Input
            size="lg"
            aria-label={title}
            value={name}
            onValueChange={setName}
            placeholder={placeholder}
            maxLength={maxLength}
            readOnly={saving}
          />
          <FormError>{notice}</FormError>
        </>
      )}
    </FormDialog>
  );
}
