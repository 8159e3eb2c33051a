/** The face that somebody chose for a bot, by the bot's id; every avatar of it draws from here. */
export const botFaces = new Map<string, string>();
