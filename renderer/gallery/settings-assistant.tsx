/*
 * Mounts sections of the settings on invented data, some of it very large, to show how they cope
 * with long lists, missing accounts and failing calls. Page gives each specimen its own bridge,
 * whose answers stand in for the library, and the sections fetch through it. People are the
 * exception: the list gets them as a prop, and only the contacts come through the bridge. The data
 * is built once, when the module loads, and is shared by the specimens.
 */
import { type ReactNode, useState } from 'react';
import { MEMORY_IMPORT_EXPORT } from '../../main/account/feature-flags.ts';
import type { ConnectorCatalog, ConnectorEntry } from '../../main/library/connectors/connectors.ts';
import type { Person } from '../../main/library/people/person.ts';
import type { MemoryPage } from '../../main/library/settings/ai-memory.ts';
import { ApiProvider } from '../kit/api.tsx';
import { ConnectorCatalogPage } from '../settings/connectors/connector-catalog-page.tsx';
import { ConnectorsSection } from '../settings/connectors/connectors-section.tsx';
import { useConnectorCatalog } from '../settings/connectors/use-connector-catalog.ts';
import { MemoryPageView } from '../settings/memory/memory-page-view.tsx';
import { InstructionRows } from '../settings/noriva-ai/instructions/instruction-rows.tsx';
import { PeopleList } from '../settings/people/people-list.tsx';
import { Rows } from '../settings/rows/section.tsx';
import { SettingsColumn } from '../settings/rows/settings-column.tsx';
import { type Answers, bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './settings-assistant.module.css';

const nothing = () => {};

interface PageProps {
  answers?: Answers;
  children: ReactNode;
}

/** As a page of the settings scrolls. */
function Page({ answers, children }: PageProps) {
  // The bridge is made anew whenever Page renders. State that changes therefore belongs in the
  // children, as the search text does in People; held above Page, it would replace the api at each
  // change.
  return (
    <ApiProvider api={bridgeWith(answers)}>
      <div className={styles.page}>
        <SettingsColumn>{children}</SettingsColumn>
      </div>
    </ApiProvider>
  );
}

/**
 * The remainders spread the variants evenly and make them the same at each load. Place 5, for
 * example, gets the linked account account-5, one voice sample and no organization, because 5 % 3
 * is 2. Place 0 is the user and place 7 is blocked.
 */
const PEOPLE = Array.from({ length: 10_000 }, (_, place): Person => {
  // Places 4, 13, 22 and so on get the long name, so long rows are mixed in among short ones.
  const name = place % 9 === 4 ? words.longTitle : words.person;
  return {
    id: `person-${place}`,
    displayName: `${name} ${place}`,
    isSelf: place === 0,
    blocked: place === 7,
    emails: [],
    phones: [],
    organization: place % 3 === 0 ? words.title : undefined,
    voiceSamples: place % 2,
    linkedUserId: place % 5 === 0 ? `account-${place}` : undefined,
  };
});

/**
 * Every fifth person has a linked account, which makes 2000 contacts. They carry the same user id
 * as the person, so the two lists can be matched; people without an account are dropped by the
 * empty array.
 */
const CONTACTS = PEOPLE.flatMap(({ linkedUserId, displayName }) =>
  linkedUserId ? [{ contactUserId: linkedUserId, name: displayName, status: 'accepted' }] : [],
);

const APPS = Array.from({ length: 2000 }, (_, place): ConnectorEntry => {
  // The first nine apps run through the three states in turn: place 4 gives 4 % 3 = 1, connected.
  // From place 9 on the index is 0, not connected. The index stays within the array, so the
  // fallback serves the type.
  const state = ['not_connected', 'connected', 'reconnect_required'][place < 9 ? place % 3 : 0] ?? '';
  // An app that isn't connected has no account, the others have one in the same state as the
  // connection. That leaves six apps with accounts: 1, 2, 4, 5, 7 and 8.
  const accounts = state === 'not_connected' ? [] : [{ id: `account-${place}`, label: words.person, state }];
  return {
    slug: `app_${place}`,
    name: `${place % 9 === 4 ? words.longTitle : words.title} ${place}`,
    logoUrl: '',
    categories: [words.title],
    noAuth: place % 50 === 3,
    connection: { state, accounts },
  };
});

/**
 * In the order of APPS, so a slice by position below picks the apps of those places.
 */
const SLUGS = APPS.map(({ slug }) => slug);
/**
 * Twenty sections of a hundred cover the 2000 apps once each: section 1 holds app_100 to app_199.
 * The popular ones are the first eight and appear in section 0 as well. A change in the number of
 * apps has to be matched by the sections.
 */
const CATALOG: ConnectorCatalog = {
  connectors: APPS,
  popular: SLUGS.slice(0, 8),
  sections: Array.from({ length: 20 }, (_, place) => ({
    id: `${place}`,
    name: `${words.title} ${place}`,
    slugs: SLUGS.slice(place * 100, (place + 1) * 100),
  })),
};

/**
 * Holds the search text, so typing renders the list again but leaves Page and its bridge alone.
 */
function People() {
  const [search, setSearch] = useState('');
  return (
    <PeopleList
      people={PEOPLE}
      layer={{ phase1: true, phase2: true, phase3: true, phase4: true }}
      search={search}
      onSearch={setSearch}
      onOpen={nothing}
      onOpenBlocked={nothing}
    />
  );
}

/**
 * A component of its own, so that the hook runs below Page and finds that page's bridge.
 */
function Catalog() {
  return <ConnectorCatalogPage held={useConnectorCatalog()} />;
}

function Connectors() {
  return <ConnectorsSection held={useConnectorCatalog()} onBrowse={nothing} />;
}

/**
 * Shared by the memory specimens, which spread it and replace single fields. The content has two
 * list items with a key comment and a paragraph without one, so both kinds of line occur.
 */
const MEMORY: MemoryPage = {
  state: 'ready',
  versionId: crypto.randomUUID(),
  about: [
    {
      content: `- ${words.sentence} <!-- noriva:key a -->\n- ${words.title} <!-- noriva:key b -->\n\n${words.sentence}`,
    },
  ],
  recent: [],
  updates: [
    { key: 'new', content: words.sentence, source: { kind: 'session', id: 'a', title: words.longTitle } },
  ],
};

/**
 * Throws when called, not when the answers are put together, so the page is already mounted when
 * the failure reaches it.
 */
const failing = () => {
  throw new Error('Offline');
};
/**
 * Meant to be spread into a page's answers. The flag's name comes from the shared constant, so
 * renaming it there can't leave this behind.
 */
const withImport = {
  'experiments.get': () => ({
    meetingCapture: false,
    flags: { [MEMORY_IMPORT_EXPORT]: true },
    announcements: [],
  }),
};

/**
 * Each entry builds its answers beside the page that needs them. The one without accounts filters
 * out the six connected or expired apps and keeps 1994. The instructions are shown for two chat
 * texts, which are also the keys and so must differ.
 */
export const specimens: Specimens = {
  'Ten thousand people': () => (
    <Page answers={{ 'contacts.list': () => CONTACTS }}>
      <People />
    </Page>
  ),
  'Two thousand apps': () => (
    <Page answers={{ 'connectors.catalog': () => CATALOG }}>
      <Catalog />
    </Page>
  ),
  'Accounts of apps': () => (
    <Page answers={{ 'connectors.catalog': () => CATALOG }}>
      <Connectors />
    </Page>
  ),
  'No account yet': () => (
    <Page
      answers={{
        'connectors.catalog': () => ({
          ...CATALOG,
          connectors: APPS.filter(({ connection }) => connection.accounts.length === 0),
        }),
      }}
    >
      <Connectors />
    </Page>
  ),
  'A memory to edit': () => (
    <Page answers={{ ...withImport, 'account.memory.get': () => MEMORY, 'account.memory.save': failing }}>
      <MemoryPageView />
    </Page>
  ),
  'A memory that can only be read': () => (
    <Page answers={{ 'account.memory.get': () => ({ ...MEMORY, state: 'legacy' }) }}>
      <MemoryPageView />
    </Page>
  ),
  'An empty memory, and none at all': () => (
    <>
      <Page answers={{ ...withImport, 'account.memory.get': () => ({ ...MEMORY, about: [], updates: [] }) }}>
        <MemoryPageView />
      </Page>
      <Page answers={{ 'account.memory.get': failing }}>
        <MemoryPageView />
      </Page>
    </>
  ),
  'Instructions: to edit, to clear only, and none': () =>
    [words.sentence, ''].map((chat) => (
      <Page key={chat} answers={{ 'account.instructions.get': () => ({ chat, summary: '' }) }}>
        <Rows>
          <InstructionRows summary clearOnly={false} />
        </Rows>
        <Rows>
          <InstructionRows summary={false} clearOnly />
        </Rows>
      </Page>
    )),
};
