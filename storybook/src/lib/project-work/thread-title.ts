/**
 * A thread's name without the bot's, which often comes first: "Ink: ink: poster for the tram stop" reads
 * "Poster for the tram stop".
 */
export function threadTitle(name: string, botName?: string): string {
  const parts = name
    .split(/:\s+/)
    .map((part) => part.trim())
    .filter(Boolean);
  const repeats = (other: string | undefined) =>
    !!other && parts[0]?.toLowerCase() === other.toLowerCase();
  while (parts.length > 1 && (repeats(parts[1]) || repeats(botName))) parts.shift();
  const [first = '', ...rest] = parts.join(': ');
  return first ? first.toUpperCase() + rest.join('') : name;
}
