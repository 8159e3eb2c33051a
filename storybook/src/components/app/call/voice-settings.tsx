/** All that people set about their voice, as a form and as a dialog around it. */
import type { ReactNode, Ref } from 'react';
import { SettingRow } from '#storybook/src/components/app/settings/setting-row.tsx';
import { SettingSlider } from '#storybook/src/components/app/settings/setting-slider.tsx';
import { SettingSwitch } from '#storybook/src/components/app/settings/setting-switch.tsx';
import {
  SectionHeadingContext,
  SettingsSection,
} from '#storybook/src/components/app/settings/settings-section.tsx';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import { Kbd } from '#storybook/src/components/ui/kbd.tsx';
import { Tabs, TabsList, TabsTrigger } from '#storybook/src/components/ui/tabs.tsx';

/**
 * The form keeps none of this in state. It shows the values it is given and reports changes, so
 * whoever renders it has to pass the new values back.
 */
export type VoicePrefs = {
  /**
   * Decides which controls follow the tabs: the keybind and release delay for push to talk, the
   * sensitivity and meter for voice. The values of the hidden side stay as they are.
   */
  readonly inputMode: 'voice' | 'push-to-talk';
  /** Milliseconds. */
  readonly pushToTalkDelay: number;
  /**
   * While true, the sensitivity slider isn't rendered, but `sensitivity` keeps its value and shows
   * again once this is turned off.
   */
  readonly autoSensitivity: boolean;
  /** Decibels. */
  readonly sensitivity: number;
  /**
   * This and the next three are switched through `PROCESSING`, which refers to them by name.
   */
  readonly noiseSuppression: boolean;
  readonly enhancedNoise: boolean;
  readonly echoCancellation: boolean;
  readonly autoGainControl: boolean;
  readonly soundEffects: boolean;
};

/**
 * Shared by the form and the dialog, which passes these on untouched.
 */
type VoiceSettingsFieldsProps = {
  readonly prefs: VoicePrefs;
  /**
   * Gets just the field that changed, to be merged into the rest: a release delay set to 200
   * arrives as `{ pushToTalkDelay: 200 }`. Taking the patch for the whole would lose the other
   * settings.
   */
  readonly onChange: (patch: Partial<VoicePrefs>) => void;
  /** The key that is held to talk; empty while none is set. */
  readonly keybind: string;
  /**
   * Called without the click event. The form doesn't listen for keys itself; the chosen one comes
   * back as `keybind`.
   */
  readonly onSetKeybind: () => void;
  /**
   * Without it the whole "Devices" section is left out, and `anchor` with it, since only that
   * section carries it.
   */
  readonly devices?: ReactNode;
  /**
   * Rendered in voice mode only. That it is given also marks the whole form as one that changes a
   * running call, in push-to-talk mode too.
   */
  readonly meter?: ReactNode;
  /** Where the search of the settings leads. */
  readonly anchor?: string | undefined;
};

/**
 * The names of the boolean settings. The mapped type drops each key whose value isn't a boolean:
 * `autoSensitivity` stays, while `sensitivity`, a number, and `inputMode`, a string, fall out.
 * That way `prefs[key]` can be passed as `checked`, and a new boolean setting joins by itself.
 */
type SwitchKey = keyof {
  [Key in keyof VoicePrefs as VoicePrefs[Key] extends boolean ? Key : never]: true;
};

/**
 * The switches appear in this order. `SwitchKey` makes a misspelt or non-boolean key fail to
 * compile.
 */
const PROCESSING: readonly { key: SwitchKey; label: string; hint: string }[] = [
  {
    key: 'noiseSuppression',
    label: 'Noise suppression',
    hint: 'Filters out steady background noise like fans.',
  },
  {
    key: 'enhancedNoise',
    label: 'Enhanced noise suppression',
    hint: 'Also removes typing, clicks and chatter around you.',
  },
  {
    key: 'echoCancellation',
    label: 'Echo cancellation',
    hint: 'Stops others hearing themselves through your speakers.',
  },
  { key: 'autoGainControl', label: 'Automatic gain control', hint: 'Evens out your volume.' },
];

/**
 * Each control reads from `prefs` and answers through `onChange`. The sliders do so with
 * `onCommit` and fixed bounds: 0 to 1000 ms in steps of 20 for the delay, -100 to 0 dB in steps of
 * 1 for the sensitivity.
 */
export function VoiceSettingsFields({
  prefs,
  onChange,
  keybind,
  onSetKeybind,
  devices,
  meter,
  anchor,
}: VoiceSettingsFieldsProps) {
  // One switch bound to one boolean setting. The `key` is needed where `PROCESSING` is mapped to a
  // list, and does no harm where a switch stands alone. Turning off `echoCancellation` sends `{
  // echoCancellation: false }`.
  const switchFor = (key: SwitchKey, label: string, hint: string) => (
    <SettingSwitch
      key={key}
      label={label}
      hint={hint}
      checked={prefs[key]}
      onCheckedChange={(on) => onChange({ [key]: on })}
    />
  );
  return (
    <div
      // There is something to meter only in a call, where others notice each change.
      data-agent-confirm={meter ? 'Changes how you sound and hear in the call' : undefined}
      className="flex min-w-0 flex-col gap-5"
    >
      {devices && (
        <SettingsSection title="Devices" anchor={anchor}>
          {devices}
        </SettingsSection>
      )}
      <SettingsSection title="Input mode">
        <Tabs
          value={prefs.inputMode}
          onValueChange={(mode) => onChange({ inputMode: mode as VoicePrefs['inputMode'] })}
          // It belongs to what follows.
          className="px-3! pt-3! pb-0.5! [&+*]:before:hidden"
        >
          <TabsList aria-label="Input mode" className="w-full *:flex-1">
            <TabsTrigger value="voice" aria-controls={undefined}>
              Voice activity
            </TabsTrigger>
            <TabsTrigger value="push-to-talk" aria-controls={undefined}>
              Push to talk
            </TabsTrigger>
          </TabsList>
        </Tabs>
        {prefs.inputMode === 'push-to-talk' ? (
          <>
            <SettingRow
              label="Keybind"
              hint="Hold it to talk. Works while Plenora is in the background."
            >
              {keybind ? <Kbd>{keybind}</Kbd> : <span className="text-destructive">Not set</span>}
              <Button variant="outline" size="sm" onClick={() => onSetKeybind()}>
                {keybind ? 'Change' : 'Set keybind'}
              </Button>
            </SettingRow>
            <SettingSlider
              label="Release delay"
              value={prefs.pushToTalkDelay}
              min={0}
              max={1000}
              step={20}
              format={(value) => `${value} ms`}
              onCommit={(value) => onChange({ pushToTalkDelay: value })}
            />
          </>
        ) : (
          <>
            {switchFor(
              'autoSensitivity',
              'Automatic sensitivity',
              'Follows the noise in your room.',
            )}
            {!prefs.autoSensitivity && (
              <SettingSlider
                label="Input sensitivity"
                value={prefs.sensitivity}
                min={-100}
                max={0}
                step={1}
                format={(value) => `${value} dB`}
                onCommit={(value) => onChange({ sensitivity: value })}
              />
            )}
            {meter}
          </>
        )}
      </SettingsSection>
      <SettingsSection title="Voice processing">
        {PROCESSING.map(({ key, label, hint }) => switchFor(key, label, hint))}
      </SettingsSection>
      <SettingsSection title="Sounds">
        {switchFor('soundEffects', 'Sound effects', 'Joining, leaving, mute and deafen.')}
      </SettingsSection>
    </div>
  );
}

/**
 * Whether the dialog is open is up to the caller, as with the settings themselves.
 */
type VoiceSettingsDialogProps = VoiceSettingsFieldsProps & {
  readonly open: boolean;
  readonly onOpenChange: (open: boolean) => void;
};

/**
 * Takes out its own two props and spreads the rest into the form, so a new field of the form needs
 * no change here. The header stays in place while the form scrolls beneath it: the content is a
 * column of limited height, and `min-h-0` lets the scrolling part shrink below its own height. The
 * context tells the sections inside to use `h3` for their headings.
 */
export const VoiceSettingsDialog = ({
  open,
  onOpenChange,
  ...fields
}: VoiceSettingsDialogProps) => (
  <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
    <DialogContent
      initialFocus="content"
      className="flex max-h-[calc(0.85*var(--visual-viewport-height,100dvh))] max-w-lg flex-col overflow-hidden p-0"
    >
      <DialogHeader className="mb-0 gap-0 ps-6 pt-5 pb-3.5">
        <DialogTitle>Voice settings</DialogTitle>
        <DialogDescription>
          Saved on this computer and used every time you join voice.
        </DialogDescription>
      </DialogHeader>
      <div className="@container/settings fade-below scroll-body min-h-0 overflow-y-auto overscroll-contain pt-1 pb-6">
        <SectionHeadingContext value="h3">
          <VoiceSettingsFields {...fields} />
        </SectionHeadingContext>
      </div>
    </DialogContent>
  </Dialog>
);

/**
 * Both elements are moved through their refs, so a level that changes many times a second costs no
 * rendering.
 */
type LevelBarProps = {
  /**
   * The bar starts with no width. With a mark it also starts with `data-open` at "false", in the
   * muted colour, until the holder of the ref sets it to "true". React leaves that attribute alone
   * on later renders as long as `markRef` doesn't come or go.
   */
  readonly barRef: Ref<HTMLElement>;
  /** What it shows is heard, too: without it, the bar takes the colour of that all the time. */
  readonly markRef?: Ref<HTMLElement>;
};

/** How loud it is. Whoever has the bar and the mark moves them, past React. */
export const LevelBar = ({ barRef, markRef }: LevelBarProps) => (
  <div aria-hidden="true" className="relative h-2 overflow-hidden rounded-full bg-accent-strong">
    <span
      ref={barRef}
      data-open={markRef ? 'false' : 'true'}
      className="absolute inset-y-0 left-0 w-0 bg-muted-foreground/40 transition-[width] duration-75 motion-reduce:transition-none data-[open=true]:bg-online"
    />
    {markRef && <span ref={markRef} className="absolute inset-y-0 w-0.5 bg-foreground" />}
  </div>
);

/** The level of the microphone, with the mark above which others hear it. */
export const MicMeter = ({ barRef, markRef }: Required<LevelBarProps>) => (
  <div>
    <LevelBar barRef={barRef} markRef={markRef} />
  </div>
);
