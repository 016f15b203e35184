import type { AuthState } from '../../account/auth-state.ts';
import { event } from './operation.ts';

/** Every event that the core sends to the main windows. The channel of an event is its name. */
export const IpcEvent = {
  authChanged: event('auth.onChange')<AuthState>(),
};
