import type { ConnectorCatalog, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { language, t } from '../../kit/translator.ts';

export interface ConnectorGroup {
  id: string;
  caption: string;
  entries: readonly ConnectorEntry[];
}

/** The back end names its categories in English. */
const CATEGORY_NAMES: ReadonlyMap<string, string> = new Map([
  ['email', t('connectors.categories.email')],
  ['developer-tools', t('connectors.categories.developer-tools')],
  ['scheduling-&-booking', t('connectors.categories.scheduling-booking')],
  ['crm', t('connectors.categories.crm')],
  ['team-chat', t('connectors.categories.team-chat')],
  ['artificial-intelligence', t('connectors.categories.artificial-intelligence')],
  ['social-media-accounts', t('connectors.categories.social-media-accounts')],
  ['file-management-&-storage', t('connectors.categories.file-storage')],
  ['documents', t('connectors.categories.documents')],
]);

/** An app's own category is told by its name alone, of which the id is made. */
export function categoryName(name: string, id = name.toLowerCase().replaceAll(' ', '-')): string {
  return CATEGORY_NAMES.get(id) ?? name;
}

const inOrder = new Intl.Collator(language);

/** The catalog as one reads it: what most people use, then by category, and last every app by its name. */
export function arrangedCatalog({ connectors, popular, sections }: ConnectorCatalog): ConnectorGroup[] {
  const bySlug = new Map(connectors.map((entry) => [entry.slug, entry]));
  const entriesOf = (slugs: readonly string[]) => slugs.flatMap((slug) => bySlug.get(slug) ?? []);
  const groups = [
    { id: 'popular', caption: t('connectors.popular'), entries: entriesOf(popular) },
    ...sections.map(({ id, name, slugs }) => ({
      id: `section ${id}`,
      caption: categoryName(name, id),
      entries: entriesOf(slugs),
    })),
    {
      id: 'all',
      caption: t('connectors.all-apps'),
      entries: connectors.toSorted((one, other) => inOrder.compare(one.name, other.name)),
    },
  ];
  return groups.filter(({ entries }) => entries.length > 0);
}
