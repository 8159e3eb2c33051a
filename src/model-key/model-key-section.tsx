import { useEffect, useId, useState } from 'react';
import { sayError } from '#src/lib/backend/failures.ts';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { SettingRow, STACKS } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingsSection } from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { toast } from '#storybook/src/lib/toast.ts';

const ANTHROPIC = { provider: 'anthropic', prefix: 'sk-ant-' } as const;

/** The key that bots of the person run on, or those that a server pays for. */
export function ModelKeySection({ walletId }: { walletId?: string }) {
  const target = walletId === undefined ? {} : { walletId };
  const { data: held, error, refetch } = useQuery('keys.status', target);
  const [typed, setTyped] = useState('');
  const [busy, setBusy] = useState(false);
  const hint = useId();
  const key = typed.trim();

  // Also when the answer to "Add" got lost, or another device has added it.
  useEffect(() => {
    if (held) setTyped('');
  }, [held]);

  async function run(action: Promise<unknown>, done: string) {
    setBusy(true);
    try {
      await action;
      setTyped('');
      toast.success(done);
      await refetch();
    } catch (failure) {
      toast.error(sayError(failure));
    } finally {
      setBusy(false);
    }
  }

  const add = () =>
    run(
      rpc.keys.set({ ...target, provider: ANTHROPIC.provider, key }),
      'Key added. Your next turn runs on it.',
    );

  return (
    <SettingsSection
      title="Your own model key"
      description={`Bots ${walletId === undefined ? 'you pay for' : 'this server pays for'} run Anthropic models on this key, so their AI isn't charged here. Sandbox time and hosting still use credits.`}
    >
      {held ? (
        <SettingRow
          label="Anthropic key"
          anchor="model-key"
          hint={`Ends in ${held.hint}. Added ${new Date(held.at).toLocaleDateString()}.`}
        >
          <Button
            size="sm"
            variant="outline"
            disabled={busy}
            data-agent-confirm="Removes your Anthropic key"
            onClick={() => run(rpc.keys.clear(target), 'Key removed. Bots run on credits again.')}
          >
            Remove
          </Button>
        </SettingRow>
      ) : (
        <SettingRow
          label="Anthropic key"
          htmlFor="model-key-input"
          anchor="model-key"
          hintId={hint}
          hint={
            error
              ? sayError(error)
              : `Starts with ${ANTHROPIC.prefix}. Plenora checks it with Anthropic before saving it.`
          }
          className={STACKS}
        >
          <form onSubmit={(submit) => submit.preventDefault()} className="flex items-center gap-2">
            <Input
              id="model-key-input"
              type="password"
              autoComplete="off"
              spellCheck={false}
              aria-describedby={hint}
              data-agent-secret
              placeholder={`${ANTHROPIC.prefix}…`}
              value={typed}
              onValueChange={setTyped}
              className="w-60 max-w-full @max-[40rem]/settings:w-full"
            />
            {/* Enter in the field presses it, too. */}
            <Button
              type="submit"
              variant="outline"
              disabled={busy || !key}
              data-agent-confirm="Has bots think with this key"
              onClick={add}
            >
              Add
            </Button>
          </form>
        </SettingRow>
      )}
    </SettingsSection>
  );
}
