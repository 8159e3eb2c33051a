const LONGEST = 36;

/** What a listing is called in an environment that may have one of that name already. */
export function uniqueName(title: string, taken: readonly { readonly name: string }[]): string {
  const base = title.trim().slice(0, LONGEST) || 'Connector';
  const names = new Set(taken.map(({ name }) => name.toLowerCase()));
  let name = base;
  for (let count = 2; names.has(name.toLowerCase()); count++) name = `${base} ${count}`;
  return name;
}
