/*
 * Shows the quality of a voice connection as an icon with a label, which opens a popover with
 * ping, packet loss and jitter. VoiceConnection picks the look from the quality, and Details turns
 * the figures into text, with words in place of those that are missing. It can stand alone or
 * within a card that brings the popover's root, and `card` decides which.
 */
import { type LucideIcon, Signal, SignalLow, SignalMedium } from 'lucide-react';
import { Button } from '#storybook/src/components/ui/button.tsx';
import {
  Popover,
  PopoverContent,
  PopoverDescription,
  PopoverHeader,
  PopoverTitle,
  PopoverTrigger,
} from '#storybook/src/components/ui/popover.tsx';
import { cn } from '#storybook/src/lib/cn.ts';

/** How well the person is connected. What wasn't measured is absent. */
export type ConnectionStats = {
  readonly quality: 'good' | 'fair' | 'poor';
  /** Milliseconds. */
  readonly ping?: number | undefined;
  /** Per cent. */
  readonly loss?: number | undefined;
  /** Milliseconds. */
  readonly jitter?: number | undefined;
};

/**
 * Good and fair share their label and differ only in icon and colour; the words change only once
 * the connection is poor.
 */
const SIGNAL: Record<
  ConnectionStats['quality'],
  { icon: LucideIcon; color: string; label: string }
> = {
  good: { icon: Signal, color: 'text-success', label: 'Voice connected' },
  fair: { icon: SignalMedium, color: 'text-muted-foreground', label: 'Voice connected' },
  poor: { icon: SignalLow, color: 'text-destructive', label: 'Poor connection' },
};

const MEASURING = 'Measuring…';

/**
 * Only undefined counts as missing, so a loss of 0 reads "0%" and not "Measuring…".
 */
const reading = (value: number | undefined, unit: string, waiting = MEASURING) =>
  value === undefined ? waiting : `${value}${unit}`;

/**
 * `card` has three meanings: undefined for standing alone, null for a card whose element isn't
 * there yet, and an element to stand at and take the width from.
 */
type VoiceConnectionProps = {
  readonly stats: ConnectionStats | undefined;
  /** The voice card around it, at which its popover stands. */
  readonly card?: Element | null | undefined;
};

/** How good the connection is, with its figures behind it. */
export function VoiceConnection({ stats, card }: VoiceConnectionProps) {
  // Before the first stats arrive it looks like a good connection, so that joining doesn't flash a
  // warning.
  const { icon: Icon, color, label } = SIGNAL[stats?.quality ?? 'good'];
  const content = (
    <>
      <PopoverTrigger
        aria-label={`${label}. Show connection details`}
        title="Connection details"
        render={<Button variant="link" size="sm" />}
        className={cn('min-w-0 gap-2 px-0 no-underline', color)}
      >
        <Icon />
        <span className="truncate">{label}</span>
      </PopoverTrigger>
      <PopoverContent
        side="top"
        align="start"
        {...(card && { anchor: card })}
        className={card ? 'w-(--anchor-width)' : 'w-64'}
      >
        <Details stats={stats} />
      </PopoverContent>
    </>
  );
  // Compared with undefined on purpose: a card that is still null already has a Popover around
  // this, and a second root would cut the trigger off from the card's rule for closing.
  return card === undefined ? <Popover>{content}</Popover> : content;
}

function Details({ stats }: Pick<VoiceConnectionProps, 'stats'>) {
  // Without stats all four are undefined, which makes `silent` false and every figure
  // "Measuring…".
  const { quality, ping, loss, jitter } = stats ?? {};
  // Nothing goes out while the person is muted, and so nothing comes back to measure.
  const silent = ping !== undefined && (loss === undefined || jitter === undefined);
  // A ping proves that measuring works, so whatever is missing beside it is down to silence. A
  // ping of 42 and a loss of 0 without jitter read "42 ms", "0%" and "No reading".
  const waiting = silent ? 'No reading' : MEASURING;
  // Ping takes no `waiting`: when it is missing, `silent` is false, and "Measuring…" is right in
  // any case.
  const readings = [
    ['Ping', reading(ping, ' ms')],
    ['Packet loss', reading(loss, '%', waiting)],
    ['Jitter', reading(jitter, ' ms', waiting)],
  ];
  return (
    <>
      <PopoverHeader>
        <PopoverTitle>Connection</PopoverTitle>
        <PopoverDescription>
          {quality === 'poor'
            ? 'Your connection to voice is slow or dropping audio. Others may hear you cut out.'
            : 'How long your audio takes to reach voice and come back.'}
        </PopoverDescription>
      </PopoverHeader>
      <dl className="grid grid-cols-[1fr_auto] gap-x-4 gap-y-1">
        {readings.map(([name, value]) => (
          <div key={name} className="contents">
            <dt className="text-muted-foreground">{name}</dt>
            <dd className="text-end tabular-nums">{value}</dd>
          </div>
        ))}
      </dl>
      {silent && <p className="text-muted-foreground">Waiting for a reading of your audio.</p>}
    </>
  );
}
