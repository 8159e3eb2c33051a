import type { DmRecord } from '#backend/records/dm.ts';
import { type PersonRecord, shownName } from '#backend/records/person.ts';
import { initials } from '#storybook/src/lib/look/initials.ts';
import type { MemberLook } from '#storybook/src/lib/look/member-look.ts';
import { tint } from '#storybook/src/lib/look/tint.ts';

/** What a look is made of: a person's record, or no more than the id and name of a person or server. */
export type Shaped = Pick<PersonRecord, 'id' | 'name'> & Partial<PersonRecord>;

/** How a person shows. What stands in `extra` wins, but initials come from the person's own name. */
export function toMember(person: Shaped, extra?: Partial<MemberLook>): MemberLook {
  const name = shownName(person);
  const { avatar, status, custom } = person;
  return {
    name,
    ...(name !== person.name && { alias: person.name }),
    tint: tint(person.id),
    ...(avatar && { image: avatar }),
    ...((status === 'idle' || status === 'dnd') && { status }),
    ...(custom && customEnds(person) > Date.now() && { custom }),
    initials: initials(name),
    ...extra,
  };
}

/** When the person's status in their own words is over. */
export function customEnds({ customUntil }: Shaped): number {
  return customUntil || Number.POSITIVE_INFINITY;
}

/** How a person shows where a mention is picked: by the name that is written after the at sign. */
export function toMentionable(person: PersonRecord): MemberLook {
  const { id, name, display } = person;
  const alias = display && display !== name ? { alias: display } : undefined;
  return toMember({ ...person, display: null }, { id, ...alias });
}

/** The other side of a conversation. */
export function dmMember(dm: DmRecord): MemberLook {
  return toMember(dm.user, dm.bot && { bot: true, seed: dm.with?.id ?? dm.id });
}

export function dmLabel(dm: DmRecord): string {
  return dm.group ? dm.user.name : `@${dm.user.name}`;
}
