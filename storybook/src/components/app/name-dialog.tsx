import { Hash, Volume2 } from 'lucide-react';
import { useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { useUnsavedText } from '#storybook/src/components/app/unsaved-texts.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  closeUnless,
  Dialog,
  DialogCancel,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';
import { useLostWords } from '#storybook/src/hooks/use-lost-words.ts';
import { failureWords } from '#storybook/src/lib/failure-words.ts';
import { toast } from '#storybook/src/lib/toast.ts';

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
  readonly maxLength?: number | undefined;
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
  const [saving, setSaving] = useState(false);
  const settle = useLostWords(isUnsaved ? name : '');

  function close() {
    discard();
    settle(true);
    onClose();
  }

  async function save() {
    setSaving(true);
    // Another dialog may follow in its place.
    settle(true);
    try {
      await onSubmit(name.trim(), type);
      close();
    } catch (error) {
      settle(false);
      toast.error(failureWords(error, "Couldn't save"));
    }
    setSaving(false);
  }

  return (
    <Dialog open onOpenChange={closeUnless(saving, close)}>
      <DialogContent initialFocus="input">
        <form onSubmit={(event) => event.preventDefault()}>
          <DialogHeader>
            <DialogTitle>{title}</DialogTitle>
            {description && <DialogDescription>{description}</DialogDescription>}
          </DialogHeader>
          <div className="grid gap-3">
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
          </div>
          <DialogFooter>
            <DialogCancel disabled={saving} />
            <Button
              type="submit"
              data-agent-confirm={[title, name.trim()].filter(Boolean).join(': ')}
              disabled={!optional && !name.trim()}
              onClick={save}
            >
              {action}
            </Button>
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}
