import { inspect } from '../inspection.ts';
import { TODO_DETAILS } from '../stops/todo-details.ts';
import { TODOS } from '../stops/todos.ts';

inspect([...TODO_DETAILS, ...TODOS]);
