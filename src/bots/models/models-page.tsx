/*
 * Lets the person choose which models their bots may use, by keeping a list of the hidden ones.
 * The page needs both the catalog and the stored preferences before it can show anything. A change
 * is shown at once from a local draft, saved, and replaced by the stored list after a refetch;
 * when saving fails the draft stays, and Retry sends it again.
 */
import { useState } from 'react';
import { rpc } from '#src/lib/backend/link.ts';
import { useQuery } from '#src/lib/backend/use-query.ts';
import { useRetry } from '#src/lib/backend/use-retry.ts';
import { ModelSettings } from '#storybook/src/components/app/model-settings/model-settings.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { useRun } from '#storybook/src/hooks/use-run.ts';

/** Through these, models are reached. */
const GATEWAYS = [
  { id: 'cloudflare', label: 'Cloudflare', provider: 'cloudflare' },
  { id: 'vercel', label: 'Vercel', provider: 'vercel' },
];

/** Which models the person's bots may use. */
export function ModelsPage() {
  const catalog = useQuery('bots.models');
  const preferences = useQuery('bots.modelPreferences');
  // One retry covers both queries, since either failing leaves the page without what it needs.
  const { failed, retrying, onRetry } = useRetry(catalog, preferences);
  /** What is being saved, or couldn't be. */
  const [draft, setDraft] = useState<string[]>();
  const { busy, error, setError, run } = useRun(
    "Couldn't save models. Your changes are still here.",
  );
  const models = catalog.data?.models;

  // Takes the complete list of hidden ids, not the one that changed, so a retry can simply send
  // the draft again.
  function save(hidden: string[]) {
    // With models a, b and c, hiding a and b is saved, but hiding all three stops here, before the
    // draft is touched. The choice on screen therefore stays as it was.
    if (models?.every(({ id }) => hidden.includes(id))) {
      return setError('Keep at least one model selected.');
    }
    void run(async () => {
      // Set before the call, so that the checkbox answers at once and the choice survives a
      // failure.
      setDraft(hidden);
      await rpc.bots.setModelPreferences({ hidden });
      await preferences.refetch();
      // Cleared after the refetch, not before: otherwise the old preferences would show again for
      // a moment.
      setDraft(undefined);
    });
  }

  // Missing data counts as loading until the retry hook reports a failure.
  if (!models || !preferences.data) {
    return failed ? (
      <p role="alert" className="text-destructive text-note">
        Couldn't load models. <Retry disabled={retrying} onRetry={onRetry} />
      </p>
    ) : (
      <p role="status" className="text-muted-foreground text-note">
        Loading the models…
      </p>
    );
  }
  // A gateway is listed if at least one model uses it, and a model that names none counts as
  // Cloudflare's. The draft, where there is one, takes precedence over the stored list.
  return (
    <section data-setting="models" className="flex min-w-0 flex-col gap-3">
      <p className="text-pretty text-muted-foreground text-note">
        Models your bots can use. They start selected; each bot chooses automatically based on its
        job. Change its routing or choose a model from its profile.
      </p>
      {error && (
        <p role="alert" className="text-destructive text-note">
          {error} {draft && <Retry disabled={busy} onRetry={() => save(draft)} />}
        </p>
      )}
      <ModelSettings
        models={models}
        connections={GATEWAYS.filter(({ id }) =>
          models.some(({ gateway = 'cloudflare' }) => gateway === id),
        )}
        hidden={draft ?? preferences.data.hidden}
        onHiddenChange={save}
        disabled={busy}
      />
    </section>
  );
}

/**
 * Serves both failures on this page, loading and saving, and is disabled while the respective work
 * runs.
 */
const Retry = ({ disabled, onRetry }: { disabled: boolean; onRetry: () => void }) => (
  <Button variant="link" size="xs" disabled={disabled} onClick={onRetry} className="px-0">
    Retry
  </Button>
);
