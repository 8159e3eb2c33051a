/*
 * Shows a key combination in a settings row and lets the person press another. Focusing the button
 * starts recording and leaving it stops; the key events go to the caller's handlers, and what the
 * button shows afterwards is whatever keys the caller passes. The only state held here is whether
 * it is recording.
 */
import { type KeyboardEvent, useState } from 'react';
import {
  SettingRow,
  type SettingTexts,
} from '#storybook/src/components/app/settings/setting-row.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import { Kbd, KbdGroup } from '#storybook/src/components/ui/kbd.tsx';

type SettingShortcutProps = SettingTexts & {
  readonly id: string;
  /** What stands on the keys; none while nothing is set. */
  readonly keys: readonly string[];
  /**
   * A press is neither filtered nor prevented here, Tab included, so that is up to the handler.
   */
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
  // Keeps the button's text and the caller in step: both learn of a focus or blur in the same
  // call.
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

/**
 * A key's text is also its React key, so a combination can't hold the same text twice.
 */
export const Keys = ({ keys }: { keys: readonly string[] }) => (
  <KbdGroup className="shrink-0">
    {keys.map((key) => (
      <Kbd key={key}>{key}</Kbd>
    ))}
  </KbdGroup>
);
