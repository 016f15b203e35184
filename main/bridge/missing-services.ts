/** Whatever is asked of it fails: calls do, and its parts are like it. */
const UNAVAILABLE: object = new Proxy(() => undefined, {
  get: () => UNAVAILABLE,
  apply() {
    throw new Error('This part of Noriva is unavailable.');
  },
});

/** The members that a record may lack. */
type Optional<Services> = {
  [Name in keyof Services]-?: undefined extends Services[Name] ? Name : never;
}[keyof Services];

/**
 * Lets the switchboard run while a service isn't there: a request that reaches it fails as any request can, and all
 * others are answered. What may be missing for good stays missing, since its handlers say themselves what then is.
 */
export function withStandIns<Services extends object>(
  services: Partial<Services>,
  mayBeMissing: Record<Optional<Services>, true>,
): Services {
  const complete = new Proxy(services, {
    get: (given, name) =>
      Reflect.get(given, name) ?? (Object.hasOwn(mayBeMissing, name) ? undefined : UNAVAILABLE),
  });
  return complete as Services;
}
