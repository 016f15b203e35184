import { Refusal } from '../server/router.ts';

export interface Identity {
  firstName: string;
  lastName: string;
  email: string;
}

export interface Picture {
  id: string;
  type: string;
  /** The picture's bytes, as base64 text. */
  bytes: string;
}

/** Someone with an account. */
export interface Person extends Identity {
  id: string;
  picture?: Picture;
  /** Can sign in with Google or Apple only: no code is sent to the address. */
  browserOnly?: true;
  /** Asks for a second step, which the application can't take. */
  twoStep?: true;
}

/** Who has made a request, by the session token that it carries. */
export type WhoAsks = (request: Request) => Person | undefined;

export function personWith<Someone extends Identity>(email: string, people: Someone[]): Someone | undefined {
  return people.find((person) => person.email.toLowerCase() === email.toLowerCase());
}

export function requireEmailAddress(text: string): void {
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)) throw new Refusal(422, 'form_param_format_invalid');
}

export function emailAddressId(personId: string): string {
  return `address_of_${personId}`;
}
