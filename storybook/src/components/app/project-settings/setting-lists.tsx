/** Lists of settings, to which things are added and from which they are removed. */
import { type LucideIcon, X } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { FormError } from '#storybook/src/components/app/account/account-fields.tsx';
import { failureOf, useSave } from '#storybook/src/components/app/project-settings/use-saved.ts';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

type SectionProps = { readonly title: string; readonly help: string; readonly children: ReactNode };

export function Section({ title, help, children }: SectionProps) {
  // Names the region by its own heading, so screen readers announce the section by its title.
  const heading = useId();
  return (
    <section aria-labelledby={heading} className="flex min-w-0 flex-col gap-2">
      <div>
        <h3 id={heading} className="font-semibold text-body">
          {title}
        </h3>
        <p className="wrap-anywhere text-pretty text-muted-foreground text-note">{help}</p>
      </div>
      {children}
    </section>
  );
}

type Row = { readonly id: string; readonly title: string; readonly detail?: string };

type RowsProps = {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly rows: readonly Row[];
  readonly disabled?: boolean;
  readonly onRemove: (id: string) => Promise<unknown>;
};

/**
 * Takes no row out by itself: `onRemove` does the work elsewhere, and the row goes when `rows`
 * comes back without it. The error follows the row it belongs to. After a failure for `a`, the
 * rows `a, b` show it, and `b` alone does not, even though the call was answered with a failure.
 */
export function Rows({ label, icon: Icon, rows, disabled = false, onRemove }: RowsProps) {
  // One slot for the whole list: the id last reported on and its message. Starting a removal
  // empties the message, so an old error doesn't linger over a new attempt.
  const [failed, setFailed] = useState({ id: '', error: '' });
  async function remove(id: string) {
    setFailed({ id, error: '' });
    try {
      await onRemove(id);
    } catch (failure) {
      setFailed({ id, error: failureOf(failure) });
    }
  }
  // What is gone has only lost its answer.
  const error = rows.some(({ id }) => id === failed.id) ? failed.error : '';
  // Has to stay below the hook, which must run on each render. An empty list leaves no frame
  // behind.
  if (!rows.length) return null;
  return (
    <>
      <ul
        aria-label={label}
        className="flex min-w-0 flex-col rounded-lg text-note inset-ring inset-ring-border"
      >
        {rows.map(({ id, title, detail }) => (
          <li
            key={id}
            className="flex min-h-10 items-center gap-2.5 px-3 py-1.5 not-first:border-t not-first:border-border"
          >
            <Icon className="text-muted-foreground" />
            <div className="min-w-0 flex-1">
              <p dir="auto" className="wrap-anywhere font-medium">
                {title}
              </p>
              {detail && <p className="wrap-anywhere text-muted-foreground">{detail}</p>}
            </div>
            {!disabled && (
              <Button
                variant="ghost"
                size="icon-xs"
                aria-label={`Remove ${title}`}
                data-agent-confirm={`Removes ${title} from ${label}`}
                onClick={() => remove(id)}
              >
                <X />
              </Button>
            )}
          </li>
        ))}
      </ul>
      <FormError>{error}</FormError>
    </>
  );
}

type AddRowProps = {
  readonly fields: readonly {
    readonly id: string;
    readonly label: string;
    readonly placeholder: string;
    readonly width?: string;
  }[];
  readonly button: string;
  /**
   * Gets one text per field, in the order of `fields` and untrimmed, with an empty string for a
   * field left blank.
   */
  readonly onAdd: (values: string[]) => Promise<unknown>;
};

/**
 * Adds one thing at a time from a row of inputs. The texts stay until `onAdd` succeeds, so a
 * failed attempt can be corrected and sent again; then they are emptied for the next one.
 */
export function AddRow({ fields, button, onAdd }: AddRowProps) {
  // Keyed by field id and empty at first, so an untouched field has no entry. Reads fall back to
  // an empty string, which keeps the inputs controlled from the start.
  const [values, setValues] = useState<Readonly<Record<string, string>>>({});
  const { save, pending, error, clear } = useSave();
  const texts = fields.map(({ id }) => values[id] ?? '');
  return (
    <form
      noValidate
      onSubmit={async (event) => {
        event.preventDefault();
        // Stops only when every field is blank. With two fields, a name and nothing else goes on
        // as `['NAME', '']`, and it is up to `onAdd` to refuse it.
        if (pending || texts.every((text) => !text.trim())) return;
        if (await save(() => onAdd(texts))) setValues({});
      }}
      className="flex min-w-0 flex-col gap-1.5"
    >
      <div className="flex min-w-0 flex-wrap gap-2">
        {fields.map(({ id, label, placeholder, width }) => (
          <Input
            key={id}
            aria-label={label}
            placeholder={placeholder}
            value={values[id] ?? ''}
            readOnly={pending}
            maxLength={500}
            onValueChange={(text) => {
              setValues((now) => ({ ...now, [id]: text }));
              clear();
            }}
            className={cn('min-w-32 flex-1', width)}
          />
        ))}
        <Button type="submit" variant="outline" disabled={pending} focusableWhenDisabled>
          {pending ? 'Adding…' : button}
        </Button>
      </div>
      <FormError>{error}</FormError>
    </form>
  );
}

/**
 * These words only explain. They block nothing by themselves: the components that show them get
 * their own flags for disabling the controls.
 */
export const LOCKED = {
  environment: 'Only admins and people they choose can change this project’s environment.',
  secrets: 'Only admins and people they choose can add or remove secrets.',
  connectors: 'Only admins and people they choose can change connectors.',
  repos: 'Only admins and people they choose can change this project’s repos and this setting.',
} as const;

export const Locked = ({ text }: { text: string }) => (
  <p className="text-pretty text-muted-foreground text-note">{text}</p>
);
