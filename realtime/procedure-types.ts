import type { AnswerOf, InputOf } from '#backend/procedures/declare.ts';
import type { Procedures } from '#backend/procedures/index.ts';

/** "messages.send": a procedure's router and its own name. */
export type ProcedureName = {
  [Router in keyof Procedures]: `${Router}.${keyof Procedures[Router] & string}`;
}[keyof Procedures];

type Declared<Name extends ProcedureName> = Name extends `${infer Router}.${infer Own}`
  ? Router extends keyof Procedures
    ? Own extends keyof Procedures[Router]
      ? Procedures[Router][Own]
      : never
    : never
  : never;

export type Input<Name extends ProcedureName> = InputOf<Declared<Name>>;
export type Answer<Name extends ProcedureName> = AnswerOf<Declared<Name>>;

/** What stands behind the name in a call: nothing has to, where the procedure takes nothing. */
export type InputArguments<Name extends ProcedureName> =
  undefined extends Input<Name> ? [input?: Input<Name>] : [input: Input<Name>];
