/*
 * Lets a person pick one of the ready-made faces from a grid that opens from whatever element is
 * passed as children. It is fully controlled: a press only reports the face, and the mark moves
 * when `value` comes back changed. The name of a face serves as radio value, label and avatar seed
 * at once.
 */
import { Check } from 'lucide-react';
import type { ReactElement } from 'react';
import { BOT_FACES } from '#common/bot-faces.ts';
import { BotAvatar } from '#storybook/src/components/app/people/bot-avatar.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#storybook/src/components/ui/popover.tsx';
import { Radio, RadioGroup } from '#storybook/src/components/ui/radio-group.tsx';

type BotFacePickerProps = {
  /**
   * Absent, or not among the faces offered, it leaves none marked.
   */
  readonly value?: string | undefined;
  /** The owner decides: the choice shows once `value` says so. */
  readonly onPick: (face: string) => void;
  /** What opens it. */
  readonly children: ReactElement;
};

/**
 * `value ?? null` keeps the group controlled even before a face is chosen, as undefined would
 * leave the choice to the group itself. An empty value from the group is not passed on.
 */
export const BotFacePicker = ({ value, onPick, children }: BotFacePickerProps) => (
  <Popover>
    <PopoverTrigger render={children} />
    <PopoverContent align="start" aria-label="Pick a face" className="w-auto p-2">
      <RadioGroup
        aria-label="Faces"
        data-agent-confirm="Changes this bot’s face for everybody"
        className="grid-cols-4 gap-1"
        value={value ?? null}
        onValueChange={(face) => face && onPick(face)}
      >
        {BOT_FACES.map((face) => (
          <Radio
            key={face}
            value={face}
            aria-label={face}
            className="size-12 rounded-lg bg-transparent inset-ring-0 after:hidden hover:bg-accent data-checked:bg-accent-strong"
          >
            <BotAvatar seed={face} className="size-8" />
            {face === value && (
              <Check aria-hidden="true" className="absolute end-0.5 bottom-0.5 size-3 stroke-3" />
            )}
          </Radio>
        ))}
      </RadioGroup>
    </PopoverContent>
  </Popover>
);
