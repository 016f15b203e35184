/** Everything that can be asked of the back end, in one table. */
import { agentConversations } from './agent-conversations.ts';
import { agentTasks } from './agent-tasks.ts';
import { automations } from './automations.ts';
import { chatQueue } from './chat-queue.ts';
import { computers } from './computers.ts';
import { connectors } from './connectors.ts';
import { contextPackets } from './context-packets.ts';
import { fileSteps, files } from './files.ts';
import { memory } from './memory.ts';
import type { Operation, PathArguments } from './operation.ts';
import { contactSync, contacts, personSync, persons } from './persons.ts';
import { billing, features } from './plan-and-features.ts';
import { plans } from './plans.ts';
import { placeMap, speech, suggestion } from './product-ai.ts';
import { sessionDeletion } from './session-deletion.ts';
import { mainChat, sessions } from './sessions.ts';
import { speakers } from './speakers.ts';
import { tags } from './tags.ts';
import { todoModes, todos } from './todos.ts';
import { userCreation, users, vocabulary } from './users.ts';

/** The rows that are an operation of the client each. */
export const clientOperations = {
  ...sessions,
  ...mainChat,
  ...speakers,
  ...contextPackets,
  ...tags,
  ...todos,
  ...todoModes,
  ...computers,
  ...plans,
  ...agentConversations,
  ...agentTasks,
  ...chatQueue,
  ...automations,
  ...connectors,
  ...memory,
  ...speech,
  ...users,
  ...vocabulary,
  ...persons,
  ...contacts,
  ...billing,
  ...features,
  ...files,
};

/** The rows that operations with a course of their own are made of. */
const steps = {
  ...sessionDeletion,
  ...suggestion,
  ...placeMap,
  ...userCreation,
  ...personSync,
  ...contactSync,
  ...fileSteps,
};

export const backEndOperations = { ...clientOperations, ...steps };

type Rows = typeof backEndOperations;
type Row = Rows[keyof Rows];

/** Method and path, as "PUT /sessions/{sessionId}". Several operations may share one. */
export type Route = Row extends infer Each
  ? Each extends Operation<infer Verb, infer Path>
    ? `${Verb} ${Path}`
    : never
  : never;

type RowsOn<Where extends Route, Each = Row> = Each extends { method: infer Verb; path: infer Path }
  ? Where extends `${Verb & string} ${Path & string}`
    ? Each
    : never
  : never;

type Sent<Each, Field extends 'query' | 'body'> = Each extends { request: (...args: never) => infer Request }
  ? Request extends { [Name in Field]: infer Value }
    ? Value
    : undefined
  : never;

/** Wrapped, so that an answer which may be missing counts as one type and isn't taken apart. */
type Answered<Each> = Each extends { result: (answer: infer Answer) => unknown } ? { answer: Answer } : never;

/** Makes one type of all answers on a route: each operation must find in it what it reads. */
type Every<Union> = (Union extends unknown ? (each: Union) => void : never) extends (all: {
  answer: infer All;
}) => void
  ? All
  : never;

/** What a server is asked on a route. Bytes and the mere text of a query are read from the request itself. */
export interface RouteRequest<Where extends Route> {
  path: Where extends `${string} ${infer Path}` ? PathArguments<Path> : never;
  query: Sent<RowsOn<Where>, 'query'>;
  body: Sent<RowsOn<Where>, 'body'>;
}

/** What a server answers there. */
export type RouteAnswer<Where extends Route> = Every<Answered<RowsOn<Where>>>;
