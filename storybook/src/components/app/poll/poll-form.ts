/** A poll while it is written, and while it is voted on. */
import type { PollRecord } from '#backend/records/message.ts';

export const POLL_ANSWERS = { least: 2, most: 10, length: 80 };

export type NewPoll = { question: string; answers: string[]; multi: boolean };

export type PollForm = {
  question: string;
  rows: readonly { key: number; text: string }[];
  multi: boolean;
  /** The key of the next row. */
  next: number;
};

export const BLANK_POLL: PollForm = {
  question: '',
  rows: [
    { key: 0, text: '' },
    { key: 1, text: '' },
  ],
  multi: false,
  next: 2,
};

/** Whether anything is written in it. */
export const isBegun = ({ question, rows }: PollForm): boolean =>
  question !== '' || rows.some(({ text }) => text !== '');

/** What can be started; nothing while too little is written. */
export function pollFrom({ question, rows, multi }: PollForm): NewPoll | undefined {
  const answers = new Map<string, string>();
  for (const text of rows.map((row) => row.text.trim())) {
    const folded = text.toLowerCase();
    if (text && !answers.has(folded)) answers.set(folded, text);
  }
  const asked = question.trim();
  if (!asked || answers.size < POLL_ANSWERS.least) return;
  return { question: asked, answers: [...answers.values()], multi };
}

export const withRow = (form: PollForm, key: number, text: string): PollForm =>
  withSpare({
    ...form,
    rows: form.rows.map((row) => (row.key === key ? { key, text } : row)),
  });

export const withoutRow = (form: PollForm, key: number): PollForm =>
  withSpare({ ...form, rows: form.rows.filter((row) => row.key !== key) });

/** There is always an empty row for the next answer, until there are enough. */
function withSpare(form: PollForm): PollForm {
  const { rows, next } = form;
  if (!rows.at(-1)?.text.trim() || rows.length >= POLL_ANSWERS.most) return form;
  return { ...form, rows: [...rows, { key: next, text: '' }], next: next + 1 };
}

/** The poll as it will be once the person's press on an answer has arrived. */
export function pick(poll: PollRecord, index: number): PollRecord {
  const answers = poll.answers.map((answer, at) => {
    const mine = at === index ? !answer.mine : answer.mine && poll.multi;
    return { ...answer, mine, count: answer.count + Number(mine) - Number(answer.mine) };
  });
  const voted = (all: PollRecord['answers']) => Number(all.some(({ mine }) => mine));
  return { ...poll, answers, voters: poll.voters + voted(answers) - voted(poll.answers) };
}
