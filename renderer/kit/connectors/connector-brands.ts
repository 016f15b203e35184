import type { ConnectorEntry } from '../../../main/library/connectors/connectors.ts';

type Brand = Pick<ConnectorEntry, 'slug'>;

/** The connectors that a step used, as the catalog orders them: named outright, or through their tools. */
export function connectorBrands<Connector extends Brand>(
  catalog: readonly Connector[],
  slugs: readonly string[],
  tools: readonly string[],
): Connector[] {
  const used = new Set([...slugs, ...tools.flatMap((tool) => makerOf(tool, catalog) ?? [])]);
  return catalog.filter(({ slug }) => used.has(slug));
}

/** A tool's name begins with its connector's slug: "GOOGLE_DRIVE_FIND" is of "google_drive", not of "google". */
function makerOf(tool: string, catalog: readonly Brand[]): string | undefined {
  const fitting = catalog.filter(({ slug }) => tool.startsWith(`${slug.toUpperCase()}_`));
  const longest = Math.max(...fitting.map(({ slug }) => slug.length));
  const [maker, rival] = fitting.filter(({ slug }) => slug.length === longest);
  return rival ? undefined : maker?.slug;
}
