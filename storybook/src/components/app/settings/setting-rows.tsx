/**
 * What every page of the settings is made of: sections of rows.
 *
 * A row carries its anchor, where the search leads, and shows what it is given; whoever draws it
 * saves what it reports.
 */
import { ImageIcon } from 'lucide-react';
import {
  type ComponentProps,
  createContext,
  type KeyboardEvent,
  type ReactNode,
  use,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { FileButton } from '#storybook/src/components/app/file-button.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { HoldButton } from '#storybook/src/components/ui/hold-button.tsx';
import { Input } from '#storybook/src/components/ui/input.tsx';
import { Kbd, KbdGroup } from '#storybook/src/components/ui/kbd.tsx';
import { LABEL } from '#storybook/src/components/ui/label.tsx';
import {
  SegmentedControl,
  SegmentedControlItem,
} from '#storybook/src/components/ui/segmented-control.tsx';
import { Slider } from '#storybook/src/components/ui/slider.tsx';
import { QuietSpinner } from '#storybook/src/components/ui/spinner.tsx';
import { Switch } from '#storybook/src/components/ui/switch.tsx';
import { cn } from '#storybook/src/lib/cn.ts';
import { IMAGE_TYPES } from '#storybook/src/lib/image-types.ts';
import type { ChangeDetails } from '#weftkit/core/foundation/kernel/details.ts';

type SettingsSectionProps = {
  readonly title?: string | undefined;
  readonly description?: ReactNode;
  /** Where the search leads, if it is to the section as a whole. */
  readonly anchor?: string | undefined;
  /** It holds a table, whose rows have hairlines of their own. */
  readonly table?: boolean | undefined;
  readonly children: ReactNode;
};

/** What a section's title is among those around it. */
export const SectionHeadingContext = createContext<'h3' | 'h4'>('h4');

/** A hairline parts its rows from each other. */
const ROWS =
  '*:relative *:px-4 *:py-2.75 *:not-first:before:absolute *:not-first:before:inset-x-4 *:not-first:before:top-0 *:not-first:before:h-px *:not-first:before:bg-border';

/** Lights up where the search, or the way back, has led. */
export const LANDED = 'motion-safe:data-landed:animate-landed';

export function SettingsSection({
  title,
  description,
  anchor,
  table = false,
  children,
}: SettingsSectionProps) {
  const heading = useId();
  const Heading = use(SectionHeadingContext);
  return (
    <section
      aria-labelledby={title === undefined ? undefined : heading}
      data-setting={anchor}
      className={cn('flex min-w-0 flex-col rounded-xl', LANDED)}
    >
      {title !== undefined && (
        <Heading
          id={heading}
          className="wrap-anywhere font-semibold text-muted-foreground text-note"
        >
          {title}
        </Heading>
      )}
      {description && (
        <p className="wrap-anywhere mt-0.5 text-pretty text-muted-foreground text-note">
          {description}
        </p>
      )}
      <div
        className={cn(
          'flex flex-col overflow-hidden rounded-xl bg-card inset-ring inset-ring-border',
          (title !== undefined || description) && 'mt-2.5',
          !table && ROWS,
        )}
      >
        {children}
      </div>
    </section>
  );
}

type Texts = { readonly label: string; readonly hint?: ReactNode };

type SettingRowProps = Omit<ComponentProps<'div'>, 'id'> &
  Pick<Texts, 'hint'> & {
    readonly label: ReactNode;
    /** The id of the row's control, which the label then names. */
    readonly htmlFor?: string | undefined;
    /** Without one, it is the control's id; null for a row that nothing leads to. */
    readonly anchor?: string | null | undefined;
    /** The hint's own id, for a control that is described by it. */
    readonly hintId?: string | undefined;
    /** The label's own id, for a control that is named by it. */
    readonly labelId?: string | undefined;
  };

const STACKS = '@max-[40rem]/settings:flex-col @max-[40rem]/settings:items-stretch';

export const SettingRow = ({
  label,
  hint,
  htmlFor,
  anchor = htmlFor,
  hintId,
  labelId,
  className,
  children,
  ...props
}: SettingRowProps) => (
  <div
    data-slot="setting-row"
    {...props}
    data-setting={anchor ?? undefined}
    className={cn('flex min-h-13 min-w-0 items-center gap-x-4 gap-y-2', LANDED, className)}
  >
    <div className="flex min-w-0 flex-1 flex-col">
      {htmlFor === undefined ? (
        <span id={labelId} className={cn(LABEL, 'wrap-anywhere text-body select-auto')}>
          {label}
        </span>
      ) : (
        <label id={labelId} htmlFor={htmlFor} className={cn(LABEL, 'wrap-anywhere text-body')}>
          {label}
        </label>
      )}
      {hint && (
        <span id={hintId} className="wrap-anywhere text-pretty text-muted-foreground text-note">
          {hint}
        </span>
      )}
    </div>
    {children}
  </div>
);

type SettingTextProps = Texts & {
  readonly id: string;
  readonly placeholder?: string | undefined;
  readonly max: number;
  readonly value: string;
  /** What others get of it, which no bot may do unasked. */
  readonly confirm?: string;
  readonly onSave: (text: string) => void;
};

/**
 * A text that is saved when the person leaves its field, in whatever way. What couldn't be saved
 * stays in it.
 */
export function useSavedText(value: string, onSave: (text: string) => void) {
  const [typing, setTyping] = useState(false);
  // What somebody else saves meanwhile takes no word from who is typing.
  const [draft, setDraft] = useDraft(value, typing);
  const save = (text = draft) => {
    setTyping(false);
    if (text.trim() !== value) onSave(text);
  };
  const newest = useRef<() => void>(undefined);
  useEffect(() => {
    newest.current = typing ? save : undefined;
  });
  // Whoever closes the settings leaves the field, too, but it can't tell any more.
  useEffect(() => () => newest.current?.(), []);
  return {
    value: draft,
    onValueChange(text: string, { source }: ChangeDetails) {
      setTyping(true);
      setDraft(text);
      // A bot never leaves a field.
      if (source === 'agent') save(text);
    },
    onBlur: () => save(),
  };
}

export function SettingText({
  id,
  placeholder,
  max,
  value,
  confirm,
  onSave,
  ...texts
}: SettingTextProps) {
  const field = useSavedText(value, (text) => onSave(text.trim()));
  const hint = useId();
  return (
    <SettingRow {...texts} htmlFor={id} hintId={hint} className={STACKS}>
      <Input
        {...field}
        id={id}
        data-agent-confirm={confirm}
        aria-describedby={texts.hint ? hint : undefined}
        placeholder={placeholder}
        maxLength={max}
        onKeyDown={({ key, nativeEvent, currentTarget }) => {
          if (key === 'Enter' && !nativeEvent.isComposing) currentTarget.blur();
        }}
        className="w-60 max-w-full @max-[40rem]/settings:w-full"
      />
    </SettingRow>
  );
}

/** Belongs to the person until the value itself changes, unless they hold it. */
function useDraft<Value>(value: Value, held = false) {
  const [draft, setDraft] = useState(value);
  const [known, setKnown] = useState(value);
  if (known !== value) {
    setKnown(value);
    if (!held) setDraft(value);
  }
  return [draft, setDraft] as const;
}

type SettingSwitchProps = Texts & {
  readonly id?: string | undefined;
  readonly checked: boolean;
  /** What a bot that switches it has to ask first. */
  readonly confirm?: string | undefined;
  readonly onCheckedChange: (checked: boolean) => void;
};

export function SettingSwitch({
  id,
  checked,
  confirm,
  onCheckedChange,
  ...texts
}: SettingSwitchProps) {
  const own = useId();
  const hint = useId();
  const control = id ?? own;
  return (
    <SettingRow {...texts} htmlFor={control} anchor={id ?? null} hintId={hint}>
      <Switch
        id={control}
        aria-describedby={texts.hint ? hint : undefined}
        data-agent-confirm={confirm}
        checked={checked}
        onCheckedChange={(next) => onCheckedChange(next)}
      />
    </SettingRow>
  );
}

type SettingSliderProps = {
  readonly label: string;
  readonly value: number;
  readonly min: number;
  readonly max: number;
  readonly step: number;
  readonly format: (value: number) => string;
  readonly onCommit: (value: number) => void;
};

export function SettingSlider({ label, value, format, onCommit, ...range }: SettingSliderProps) {
  const [draft, setDraft] = useDraft(value);
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <div className="flex justify-between gap-4">
        <span aria-hidden="true" className="font-medium">
          {label}
        </span>
        <span className="text-muted-foreground tabular-nums">{format(draft)}</span>
      </div>
      <Slider
        {...range}
        aria-label={label}
        format={format}
        value={[draft]}
        onValueChange={([next = value]) => setDraft(next)}
        onValueCommit={([next = value]) => onCommit(next)}
      />
    </div>
  );
}

type SettingShortcutProps = Texts & {
  readonly id: string;
  /** What stands on the keys; none while nothing is set. */
  readonly keys: readonly string[];
  readonly onKeyDown: (press: KeyboardEvent<HTMLButtonElement>) => void;
  readonly onKeyUp: (press: KeyboardEvent<HTMLButtonElement>) => void;
  readonly onRecording?: ((on: boolean) => void) | undefined;
};

/** Records while it has the focus. */
export function SettingShortcut({
  id,
  keys,
  onKeyDown,
  onKeyUp,
  onRecording,
  ...texts
}: SettingShortcutProps) {
  const [recording, setRecording] = useState(false);
  const record = (on: boolean) => {
    setRecording(on);
    onRecording?.(on);
  };
  return (
    <SettingRow
      {...texts}
      htmlFor={id}
      // Whoever is led here wants to see the keys first.
      tabIndex={-1}
      className="focus-visible:-outline-offset-2"
    >
      <Button
        id={id}
        variant="outline"
        aria-label={texts.label}
        onFocus={() => record(true)}
        onBlur={() => record(false)}
        onKeyDown={onKeyDown}
        onKeyUp={onKeyUp}
        className="w-44 focus:ring-2 focus:ring-ring"
      >
        {recording ? (
          <span className="text-muted-foreground">Press keys…</span>
        ) : keys.length ? (
          <Keys keys={keys} />
        ) : (
          <span className="text-muted-foreground">None</span>
        )}
      </Button>
    </SettingRow>
  );
}

export const Keys = ({ keys }: { keys: readonly string[] }) => (
  <KbdGroup className="shrink-0">
    {keys.map((key) => (
      <Kbd key={key}>{key}</Kbd>
    ))}
  </KbdGroup>
);

type SettingActionProps = Texts & {
  readonly id: string;
  /** What the button says. */
  readonly action: string;
  readonly destructive?: boolean | undefined;
  /** What a bot that presses it has to ask first. */
  readonly confirm?: string | undefined;
  readonly onClick: () => unknown;
};

export function SettingAction({
  id,
  action,
  destructive = false,
  confirm,
  onClick,
  ...texts
}: SettingActionProps) {
  const hint = useId();
  return (
    <SettingRow {...texts} anchor={id} hintId={hint}>
      <Button
        size="sm"
        variant={destructive ? 'destructive' : 'outline'}
        aria-describedby={texts.hint ? hint : undefined}
        {...(confirm && { 'data-agent-confirm': confirm })}
        onClick={() => onClick()}
      >
        {action}
      </Button>
    </SettingRow>
  );
}

type SettingSegmentedProps<Value extends string> = Texts & {
  readonly id: string;
  readonly value: Value;
  readonly options: readonly { readonly value: Value; readonly label: string }[];
  readonly onValueChange: (value: Value) => void;
};

export const SettingSegmented = <Value extends string>({
  id,
  value,
  options,
  onValueChange,
  ...texts
}: SettingSegmentedProps<Value>) => (
  <SettingRow {...texts} anchor={id} className={STACKS}>
    <SegmentedControl<Value>
      aria-label={texts.label}
      value={value}
      onValueChange={(next) => next && next !== value && onValueChange(next as Value)}
    >
      {options.map((option) => (
        <SegmentedControlItem key={option.value} value={option.value}>
          {option.label}
        </SegmentedControlItem>
      ))}
    </SegmentedControl>
  </SettingRow>
);

type SettingImageProps = Texts & {
  /** The address of the picture, or nothing. */
  readonly url: string | null | undefined;
  readonly wide?: boolean | undefined;
  readonly onPick: (file: File) => unknown;
  readonly onRemove: () => unknown;
};

export function SettingImage({
  label,
  hint,
  url,
  wide = false,
  onPick,
  onRemove,
}: SettingImageProps) {
  const [labelId, hintId] = [useId(), useId()];
  const [sending, setSending] = useState(false);
  const change = sending ? 'Uploading' : url ? 'Change' : 'Upload';

  async function pick(file: File) {
    setSending(true);
    try {
      await onPick(file);
    } finally {
      setSending(false);
    }
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in a row with its legend
    <div
      role="group"
      aria-labelledby={labelId}
      aria-describedby={hint ? hintId : undefined}
      data-setting={label}
      className={cn('flex min-h-13 min-w-0 flex-wrap items-center gap-x-4 gap-y-2', LANDED)}
    >
      <span
        className={cn(
          'grid h-12 shrink-0 place-items-center overflow-hidden rounded-lg bg-muted text-muted-foreground',
          wide ? 'w-24' : 'w-12',
        )}
      >
        {url ? <img src={url} alt="" className="size-full object-cover" /> : <ImageIcon />}
      </span>
      <div className="flex min-w-40 flex-1 flex-col">
        <span id={labelId} className={cn(LABEL, 'wrap-anywhere text-body select-auto')}>
          {label}
        </span>
        {hint && (
          <span id={hintId} className="wrap-anywhere text-pretty text-muted-foreground text-note">
            {hint}
          </span>
        )}
      </div>
      <div
        className={cn(
          'flex gap-2 @max-[40rem]/settings:w-full',
          // Under the text.
          wide ? '@max-[40rem]/settings:ps-28' : '@max-[40rem]/settings:ps-16',
        )}
      >
        {url && (
          <Button
            size="sm"
            variant="ghost"
            aria-label={`Remove ${label}`}
            data-agent-confirm={`Removes ${label}`}
            disabled={sending}
            onClick={() => onRemove()}
          >
            Remove
          </Button>
        )}
        <FileButton
          size="sm"
          variant="outline"
          accept={IMAGE_TYPES}
          aria-label={`${change} ${label}`}
          disabled={sending}
          focusableWhenDisabled
          onFiles={([file]) => file && pick(file)}
        >
          {sending && <QuietSpinner />}
          {sending ? 'Uploading…' : change}
        </FileButton>
      </div>
    </div>
  );
}

type SettingHoldProps = Texts & {
  readonly id: string;
  readonly action: string;
  readonly onHold: () => void;
};

/** For what can't be taken back. */
export const SettingHold = ({ id, action, onHold, ...texts }: SettingHoldProps) => (
  <SettingRow {...texts} anchor={id}>
    <HoldButton size="sm" variant="destructive" onHold={onHold}>
      {action}
    </HoldButton>
  </SettingRow>
);
