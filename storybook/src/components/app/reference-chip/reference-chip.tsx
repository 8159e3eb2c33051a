import { useContext } from 'react';
import { isReferenceKind, type Reference } from '#common/texts/references.ts';
import { ReferenceIcon } from '#storybook/src/components/app/reference-chip/reference-icon.tsx';
import { References } from '#storybook/src/components/app/reference-chip/references-context.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';

type ReferenceChipProps = {
  reference: Reference;
  /** Who it stands for, where the screen around doesn't know. */
  member?: MemberLook | undefined;
  className?: string | undefined;
  /** Pressing it opens what it stands for, where the screen around it can do that. */
  interactive?: boolean | undefined;
};

/** One box in the line: of boxes within, whoever copies the text would get lines of their own. */
const BOX =
  'inline-block max-w-full overflow-clip text-ellipsis whitespace-nowrap rounded-xs bg-mention px-1 font-medium text-mention-foreground';
const PRESSABLE = 'cursor-pointer hover:brightness-95 focus-visible:outline-offset-1';

/** A person, a place or a thing within a text, under the name that it has now. */
export function ReferenceChip({
  reference,
  member,
  className = '',
  interactive = true,
}: ReferenceChipProps) {
  const { resolve, open } = useContext(References);
  const details = resolve?.(reference);
  const { kind } = reference;
  const missing = details?.missing === true;
  const props = {
    'data-slot': 'reference',
    'data-kind': kind,
    className: `${BOX} ${missing ? 'line-through opacity-70' : ''} ${className}`,
  };
  const body = (
    <>
      <ReferenceIcon
        kind={kind}
        member={details?.member ?? member}
        mark={details?.mark}
        className="me-[0.25em] inline-block select-none align-[-0.125em]"
      />
      <span dir="auto">{details?.label ?? reference.label ?? ''}</span>
    </>
  );

  if (!interactive || !open || missing || !isReferenceKind(kind)) {
    return <span {...props}>{body}</span>;
  }
  return (
    <button
      {...props}
      type="button"
      className={`${props.className} ${PRESSABLE}`}
      onClick={() => open(reference)}
    >
      {body}
    </button>
  );
}
