/**
 * The fields that a user sets on a to-do. Reading, changing and sending all go by this table: whoever adds a field
 * adds it here, and the compiler and `renderer/todos/todo-fields.test.ts` name what is left to do.
 */
import {
  filledText,
  oneOf,
  type StoredRecord,
  spokenText,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { PRIORITIES, type TodoFields } from './todo.ts';

interface StoredField<Value> {
  /** Where it stands in the payload that the back end keeps. */
  key: string;
  read: (stored: unknown) => Value;
}

const FIELDS: { readonly [Field in keyof Required<TodoFields>]: StoredField<TodoFields[Field]> } = {
  due: { key: 'due', read: filledText },
  dueTime: { key: 'due_time', read: filledText },
  remindAt: { key: 'remind_at', read: filledText },
  priority: { key: 'priority', read: (stored) => oneOf(PRIORITIES, stored) },
  tags: { key: 'tags', read: (stored) => unlessEmpty(textsOf(stored)) },
  note: { key: 'note', read: spokenText },
};

export const TODO_FIELDS = Object.keys(FIELDS) as (keyof TodoFields)[];

export const storedKeyOf = (field: keyof TodoFields) => FIELDS[field].key;

export function todoFieldsOf(payload: StoredRecord): TodoFields {
  const fields: TodoFields = {};
  for (const field of TODO_FIELDS) read(fields, field, payload);
  return fields;
}

function read<Field extends keyof TodoFields>(fields: TodoFields, field: Field, payload: StoredRecord): void {
  const stored: StoredField<TodoFields[Field]> = FIELDS[field];
  fields[field] = stored.read(payload[stored.key]);
}
