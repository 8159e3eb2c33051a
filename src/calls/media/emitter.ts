// biome-ignore lint/suspicious/noExplicitAny: each event brings its own values
type Listener = (...given: any[]) => void;

/** Tells of named events. `Events` names them, each with the values that it brings. */
export class Emitter<Events extends Record<keyof Events, unknown[]>> {
  private listeners = new Map<keyof Events, Set<Listener>>();

  /** A function listens to an event once, however often it is added. */
  on<Name extends keyof Events>(event: Name, listener: (...given: Events[Name]) => void): this {
    const held = this.listeners.get(event) ?? new Set();
    this.listeners.set(event, held.add(listener));
    return this;
  }

  off<Name extends keyof Events>(event: Name, listener: (...given: Events[Name]) => void): this {
    this.listeners.get(event)?.delete(listener);
    return this;
  }

  addListener<Name extends keyof Events>(
    event: Name,
    listener: (...given: Events[Name]) => void,
  ): void {
    this.on(event, listener);
  }

  removeListener<Name extends keyof Events>(
    event: Name,
    listener: (...given: Events[Name]) => void,
  ): void {
    this.off(event, listener);
  }

  emit<Name extends keyof Events>(event: Name, ...given: Events[Name]): void {
    // Who is added meanwhile waits for the next time; who is removed still hears this one.
    for (const listener of [...(this.listeners.get(event) ?? [])]) listener(...given);
  }
}
