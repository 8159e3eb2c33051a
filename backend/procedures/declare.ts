import type { z } from 'zod';

declare const answer: unique symbol;

/** A named backend procedure: how its input is checked, and the type of what it answers. */
export type Procedure<Input, Answer> = {
  input: z.ZodType<Input>;
  /** Known to the compiler alone: nothing stands here while the program runs. */
  [answer]?: Answer;
};

// biome-ignore lint/suspicious/noExplicitAny: any procedure, whatever it takes and gives
export type AnyProcedure = Procedure<any, any>;

export type InputOf<P extends AnyProcedure> = z.output<P['input']>;
export type AnswerOf<P extends AnyProcedure> = P extends { [answer]?: infer Answer }
  ? Answer
  : never;

/** `send: procedure(z.object({ text: z.string() })).answers<{ id: string }>()` */
export function procedure<Input>(input: z.ZodType<Input>) {
  return {
    answers: <Answer>(): Procedure<Input, Answer> => ({ input }),
  };
}
