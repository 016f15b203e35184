import { useKnownConnectors } from '../../../kit/connectors/use-known-connectors.ts';
import type { AppName } from '../rules/proposal-words.ts';

/** An app's name; its slug until the connectors are known, and for a proposal that uses none. */
export function useAppName(wanted: boolean): AppName {
  const apps = useKnownConnectors(wanted);
  return (slug) => apps?.find((app) => app.slug === slug)?.name ?? slug;
}
