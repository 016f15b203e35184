import { useKnownConnectors } from '../../../kit/connectors/use-known-connectors.ts';
import type { AppName } from '../rules/proposal-words.ts';

/** Until the connectors are known, and for a proposal that uses none, an app goes by its slug. */
export function useAppName(wanted: boolean): AppName {
  const apps = useKnownConnectors(wanted);
  return (slug) => apps?.find((app) => app.slug === slug)?.name ?? slug;
}
