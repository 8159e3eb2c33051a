/*
 * Offers a labelled choice among media devices, with the system's own choice always among them.
 * Outside, that choice is an empty string; inside the select it is the id 'default', and
 * DevicePicker translates in both directions. The chosen value stays with the caller.
 */
import { useId } from 'react';
import { Label } from '#storybook/src/components/ui/label.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '#storybook/src/components/ui/select.tsx';
import { styledElement } from '#storybook/src/lib/styled.tsx';

type DevicePickerProps = {
  readonly label: string;
  readonly devices: readonly Pick<MediaDeviceInfo, 'deviceId' | 'label'>[];
  /** Empty for the system's own choice. */
  readonly value: string;
  /**
   * Gets an empty string, never 'default', when the system's own choice is picked.
   */
  readonly onChange: (deviceId: string) => void;
};

/** What the page calls the system's own choice, where it lists it. */
const DEFAULT = 'default';
const SYSTEM_DEFAULT = 'System default';

export function DevicePicker({ label, devices, value, onChange }: DevicePickerProps) {
  const id = useId();
  // Browsers leave device names empty until access is granted, so the entry gets a number instead:
  // with the label "Microphone", the second nameless device is "Microphone 2".
  const listed = devices.map(({ deviceId, label: name }, index) => ({
    id: deviceId,
    name: name || `${label} ${index + 1}`,
  }));
  // Some browsers list a 'default' device themselves. Adding another would give two options the
  // same key and value, so ours goes in front only when theirs is missing.
  const options = listed.some((device) => device.id === DEFAULT)
    ? listed
    : [{ id: DEFAULT, name: SYSTEM_DEFAULT }, ...listed];
  // While the chosen one is unplugged, the system chooses.
  const current = options.some((device) => device.id === value) ? value : DEFAULT;
  // An empty `value` matches no ordinary device id and so shows as 'default'. Falling back changes
  // only what is shown: `onChange` isn't called, and the caller's choice is selected again once
  // its device is back.
  return (
    <div className="flex min-w-0 flex-col gap-1.5">
      <Label htmlFor={id}>{label}</Label>
      <Select value={current} onValueChange={(next) => onChange(next === DEFAULT ? '' : next)}>
        <SelectTrigger id={id}>
          <SelectValue placeholder={SYSTEM_DEFAULT} />
        </SelectTrigger>
        <SelectContent position="popper">
          {options.map((device) => (
            <SelectItem key={device.id} value={device.id}>
              {device.name}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
    </div>
  );
}

/** Beside each other, where there is room. */
export const DevicePickers = styledElement(
  'div',
  'device-pickers',
  'grid grid-cols-1 gap-3 sm:grid-cols-2',
);
