/** The words that hand a chat over to a project; its bots know them again. */
export const handOverText = ({ name, link }: { name: string; link: string }): string =>
  `Pick up from ${name}: ${link}. Read it and carry on where it left off.`;
