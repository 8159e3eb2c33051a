/** Where the backend is, for the widgets: the app hands it over before it shows anything. */
let base = '';

export function setBackendAddress(address: string) {
  base = address.replace(/\/$/, '');
}

/** A whole address. What begins with "/" is on the backend; what makes no address gives nothing. */
export function resolveAddress(address: string): URL | undefined {
  const whole = address.startsWith('/') ? base + address : address;
  const page = globalThis.location?.href;
  return URL.canParse(whole, page) ? new URL(whole, page) : undefined;
}
