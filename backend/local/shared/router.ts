import type { Call } from '#backend/local/shared/backend.ts';
import type { AnswerOf, AnyProcedure, InputOf } from '#backend/procedures/declare.ts';
import type { Procedures } from '#backend/procedures/index.ts';

/** Within one turn: what it changes is saved together, or not at all. */
type Doing<Declared extends AnyProcedure> = (
  input: InputOf<Declared>,
  call: Call,
) => AnswerOf<Declared>;

/**
 * For what waits for something outside, such as another program. It saves by itself, with
 * `records.together`, and before that looks again whether the person still may.
 */
type LongDoing<Declared extends AnyProcedure> = {
  waits(input: InputOf<Declared>, call: Call): Promise<AnswerOf<Declared>>;
};

/** The doing of the procedures that a router declares; one that is still missing answers 404. */
export type Router<Name extends keyof Procedures> = {
  [Own in keyof Procedures[Name]]?: Procedures[Name][Own] extends infer Declared extends
    AnyProcedure
    ? Doing<Declared> | LongDoing<Declared>
    : never;
};

/** Several features may each do a part of one router. */
export type Routers = { [Name in keyof Procedures]?: Router<Name> };
