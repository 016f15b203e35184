import type { EventEmitter } from 'node:events';

/**
 * What a stand-in has in common with what it stands for, in the type that this has there, so that the two can't drift
 * apart. Named are the members that deal with other stand-ins: these have less than the real things.
 */
export type Like<Real, StandIn, Named extends PropertyKey = never> = Pick<
  Real,
  Exclude<keyof Real & keyof StandIn, keyof EventEmitter | Named>
>;
