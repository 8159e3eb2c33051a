import type { Call } from '#backend/local/shared/backend.ts';
import type { AnswerOf, AnyProcedure, InputOf } from '#backend/procedures/declare.ts';
import type { Procedures } from '#backend/procedures/index.ts';

/** Within one turn: what it changes is saved together. */
type Doing<Declared extends AnyProcedure> = (
  input: InputOf<Declared>,
  call: Call,
) => AnswerOf<Declared>;

/** The doing of the procedures that a router declares; one that is still missing answers 404. */
export type Router<Name extends keyof Procedures> = {
  [Own in keyof Procedures[Name]]?: Procedures[Name][Own] extends infer Declared extends
    AnyProcedure
    ? Doing<Declared>
    : never;
};
