/*
 * Compares mounting 1,000 `MemberIdentity` rows with mounting the same markup written out by hand.
 * Both sides get the same members and go through `timeMount` in turns, and the medians of the
 * counted rounds make the single figure. `Plain` has to follow the markup of the real component,
 * or the two times stop being comparable.
 */
import { type Bench, median } from '#bench/figure.ts';
import { timeMount } from '#bench/mount.ts';
import { MemberIdentity } from '#storybook/src/components/app/people/member-identity.tsx';

/**
 * The loop goes from 0 to 20, which makes 21 rounds. The median of the 20 that count is the mean
 * of the two middle times.
 */
const ROUNDS = 20;
/**
 * Names must differ, as they are the React keys. The hue starts again after 359, so member 365
 * gets hue 5. All are online, which is why `Plain` can write that label out without looking at the
 * field.
 */
const members = Array.from({ length: 1000 }, (_, index) => ({
  name: `Member ${index}`,
  initials: 'M',
  tint: `oklch(0.65 0.085 ${index % 360} / 0.3)`,
  online: true,
}));

/** What the browser gets to see of a row, written out. */
const Plain = ({ name, initials, tint }: (typeof members)[number]) => (
  <span className="flex min-w-0 flex-1 items-center gap-2.5 text-start">
    <span className="@container relative block size-8 shrink-0 select-none rounded-full">
      <span
        aria-hidden="true"
        style={{ background: `linear-gradient(${tint} 0 0), var(--muted)` }}
        className="grid size-full place-items-center overflow-hidden rounded-[inherit] bg-muted font-medium text-avatar text-foreground"
      >
        {initials}
      </span>
      <span
        role="img"
        aria-label="Online"
        className="absolute -end-px -bottom-px grid size-[max(min(10px,38cqw),22cqw)] place-items-center rounded-full bg-online ring-2 ring-ground transition-colors"
      />
    </span>
    <span className="flex min-w-0 flex-1 flex-col">
      <span className="flex min-w-0 items-center gap-1.5 font-medium text-note">
        <span dir="auto" className="truncate">
          {name}
        </span>
      </span>
      <span dir="auto" className="truncate text-caption text-muted-foreground">
        At the band saw
      </span>
    </span>
  </span>
);

const bench: Bench = async () => {
  const times = { ours: [] as number[], bare: [] as number[] };
  for (let round = 0; round <= ROUNDS; round++) {
    const ours = await timeMount(
      members.map((member) => (
        <MemberIdentity key={member.name} member={member} note="At the band saw" />
      )),
    );
    // Waits for the kit's mount to end first, so the two never share the clock.
    const bare = await timeMount(members.map((member) => <Plain key={member.name} {...member} />));
    // Skips the first round after both sides have mounted, so both are warmed up.
    if (!round) continue;
    times.ours.push(ours);
    times.bare.push(bare);
  }
  return [
    {
      name: 'mount 1,000 rows of who somebody is, up to their layout',
      ours: median(times.ours),
      bare: median(times.bare),
      unit: 'ms',
    },
  ];
};

export default bench;
