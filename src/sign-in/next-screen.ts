/** What the next signed-out screen has to know of what came before it. */

let formWanted = false;
let inviteToJoin: string | undefined;

/**
 * Whether the next one is the form, and not a new guest: somebody who has an account comes back to
 * it, and a guest may ask for another one.
 */
export function wantSignInForm(wanted = true) {
  formWanted = wanted;
}

export const isFormWanted = () => formWanted;

/** Signing in from an invite joins by it, without another press. */
export function joinAfterSignIn(code: string | undefined) {
  inviteToJoin = code;
}

/** Whether it was this invite; asked once. */
export function takeJoinAfterSignIn(code: string): boolean {
  const isIt = inviteToJoin === code;
  inviteToJoin = undefined;
  return isIt;
}
