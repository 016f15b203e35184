/**
 * What Electron refuses and plain objects would let pass. So a mistake of the application shows here, and not first on
 * somebody's computer.
 */
import { EventEmitter } from 'node:events';

let ready = false;

export const isReady = () => ready;

export function becomeReady(): void {
  ready = true;
}

export function requireReady(what: string): void {
  if (!ready) throw new Error(`${what} cannot be used before the app is ready`);
}

/** Operations work on their object only: with `const { quit } = app`, a call of `quit()` fails. */
export function ownMethods<Owner extends object>(owner: Owner): Owner {
  for (const [name, operation] of Object.entries(owner)) {
    if (typeof operation !== 'function') continue;
    Object.defineProperty(owner, name, {
      value(this: unknown, ...args: unknown[]) {
        if (this !== owner) throw new TypeError(`Illegal invocation: ${name}`);
        return Reflect.apply(operation, owner, args);
      },
    });
  }
  return owner;
}

const ALLOWED_AT_THE_END = ['constructor', 'destroy', 'isDestroyed'];

/** Whatever is asked of a thing from now on fails, except whether it has been destroyed. */
export function refuseAll(destroyed: EventEmitter): void {
  for (const name of ownNames(destroyed)) {
    if (ALLOWED_AT_THE_END.includes(name)) continue;
    Object.defineProperty(destroyed, name, {
      get() {
        throw new TypeError('Object has been destroyed');
      },
    });
  }
}

/** Without what every emitter has. */
function ownNames(thing: object): string[] {
  if (thing === EventEmitter.prototype) return [];
  const names = Object.getOwnPropertyNames(thing).filter((name) => !name.startsWith('_'));
  return [...names, ...ownNames(Object.getPrototypeOf(thing))];
}
