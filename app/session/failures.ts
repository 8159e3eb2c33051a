// Why an account call failed, where the person can do something about it.

export class WrongLogin extends Error {}
export class ShortPassword extends Error {}
export class BadCode extends Error {}
export class TooMany extends Error {}
export class NameTaken extends Error {}
export class EmailTaken extends Error {}
export class BadEmail extends Error {}
