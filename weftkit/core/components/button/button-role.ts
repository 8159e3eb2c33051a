/** The role of a slot that acts as a button: only elements that are neither button nor link need it. */
export const buttonRole =
  <State>(elementOf: (state: State) => string | undefined) =>
  (state: State) =>
    elementOf(state) === 'other' ? 'button' : undefined;
