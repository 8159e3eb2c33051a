/*
 * Shows a server's invite link for copying, with optional menus for how long it lasts and how many
 * may use it. It holds no state: a choice goes up through onSettings, and the new settings and
 * link come back as props. The menus work with strings, so settings are turned into strings for
 * display and numberOf turns a choice back.
 */
import { CopyField } from '#storybook/src/components/app/copy-field.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
} from '#storybook/src/components/ui/dialog.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
} from '#storybook/src/components/ui/select.tsx';

export type InviteSettings = {
  /** How long the link lasts; nothing for no end. */
  readonly hours: number | undefined;
  /** How many may join by it; nothing for no limit. */
  readonly maxUses: number | undefined;
};

/**
 * 168 hours is the "7 days" row of ENDS, so the default shows under its own words.
 */
export const INVITE_DEFAULTS: InviteSettings = { hours: 168, maxUses: undefined };

/**
 * Values are hours written as strings. "never" has no digits, so numberOf turns it into undefined,
 * which stands for no end.
 */
const ENDS: readonly (readonly [value: string, label: string])[] = [
  ['1', '1 hour'],
  ['24', '1 day'],
  ['168', '7 days'],
  ['720', '30 days'],
  ['never', 'No end'],
];
const USES: typeof ENDS = [
  ['none', 'No limit'],
  ['1', '1 use'],
  ['5', '5 uses'],
  ['10', '10 uses'],
  ['25', '25 uses'],
  ['100', '100 uses'],
];

type InviteDialogProps = {
  readonly serverName: string;
  /** Nothing while it is being made. */
  readonly link: string | undefined;
  /**
   * Falls back to INVITE_DEFAULTS when left out. Without onSettings the menus aren't drawn at all.
   */
  readonly settings?: InviteSettings;
  /** Each choice makes a new link. */
  readonly onSettings?: (settings: InviteSettings) => void;
  readonly onCopy: (text: string) => Promise<unknown>;
  readonly onClose: () => void;
};

export function InviteDialog({
  serverName,
  link,
  settings = INVITE_DEFAULTS,
  onSettings,
  onCopy,
  onClose,
}: InviteDialogProps) {
  const { hours, maxUses } = settings;
  return (
    <Dialog open onOpenChange={(open) => open || onClose()}>
      <DialogContent initialFocus="[data-copy]">
        <DialogHeader>
          <DialogTitle>Invite people to {serverName}</DialogTitle>
          <DialogDescription>
            Anyone with the link can join until it ends. It shows them the server and how to get
            Plenora.
          </DialogDescription>
        </DialogHeader>
        <div data-agent-secret="">
          <CopyField label="Invite link" value={link} onCopy={onCopy} />
        </div>
        {onSettings && (
          <div
            data-agent-confirm="Makes another link that lets people in"
            className="mt-3 grid grid-cols-2 gap-2"
          >
            <Choice
              label="Link ends"
              choices={ENDS}
              value={`${hours ?? 'never'}`}
              shown={(known) => `Ends: ${known ?? `${hours} hours`}`}
              onChange={(value) => onSettings({ ...settings, hours: numberOf(value) })}
            />
            <Choice
              label="Use limit"
              choices={USES}
              value={`${maxUses ?? 'none'}`}
              shown={(known) => known ?? `${maxUses} uses`}
              onChange={(value) => onSettings({ ...settings, maxUses: numberOf(value) })}
            />
          </div>
        )}
      </DialogContent>
    </Dialog>
  );
}

/**
 * Takes only strings made wholly of digits: "24" gives 24, while "never" and "none" give
 * undefined.
 */
const numberOf = (value: string) => (/^\d+$/.test(value) ? Number(value) : undefined);

type ChoiceProps = {
  label: string;
  choices: typeof ENDS;
  /**
   * Must equal a row's first entry for the menu to mark it as chosen.
   */
  value: string;
  /** What the closed field says, given the choice's own words where it is one of them. */
  shown: (known: string | undefined) => string;
  onChange: (value: string) => void;
};

/**
 * Looks up the words for the current value and lets shown phrase them. For 168 hours it finds "7
 * days" and the field says "Ends: 7 days". A setting of 48 hours has no row, so known is undefined
 * and the field says "Ends: 48 hours".
 */
const Choice = ({ label, choices, value, shown, onChange }: ChoiceProps) => (
  <Select value={value} onValueChange={onChange}>
    <SelectTrigger aria-label={label} size="sm">
      {shown(choices.find(([each]) => each === value)?.[1])}
    </SelectTrigger>
    <SelectContent>
      {choices.map(([each, words]) => (
        <SelectItem key={each} value={each}>
          {words}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
);
