const FIRST = 'Ana Björk Clara Dmitri Emma Fatima Grzegorz Håkon Ines Jonas Łukasz Mary'.split(' ');
const LAST = 'Ångström Brown Costa Dvořák Eriksen Flores Garcia Huang Ivanov Grape'.split(' ');

/** As an answer of the backend brings them: new texts each time, which nobody has searched yet. */
export const peopleOf = (round: number) =>
  Array.from({ length: 10_000 }, (_, index) => ({
    value: `p${index}`,
    label: `${FIRST[index % 12]} ${LAST[Math.floor(index / 12) % 10]} ${round}-${index}`,
    keywords: [`user${index}`],
  }));
