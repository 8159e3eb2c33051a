/** Who lives in the community that every new account finds. All of them are made up. */
export const PEOPLE = {
  ines: { display: 'Ines Calder', custom: 'Opening up at nine' },
  tomas: { display: 'Tomas Brill', custom: '' },
  noor: { display: 'Noor Vance', custom: 'Covered in sawdust' },
  wen: { display: 'Wen Ashby', custom: '' },
  pia: { display: 'Pia Holm', custom: 'In the greenhouse' },
  jonah: { display: 'Jonah Tarn', custom: '' },
  amara: { display: 'Amara Quill', custom: '' },
} as const;

export type Resident = keyof typeof PEOPLE;

export const BOT = {
  name: 'Pip',
  /** The channel it lives in. */
  home: 'workshop',
  prompt: 'Keeps the list of tools, and says who has what.',
};
