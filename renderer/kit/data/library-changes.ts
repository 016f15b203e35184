import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { LibraryChange } from '../../../main/library/library-change.ts';

type Library = Pick<BridgeObject['library'], 'onChange'>;
type Follower = (change: LibraryChange) => void;

const followed = new WeakMap<Library, { followers: Set<Follower>; stop: () => void }>();

/**
 * The bridge hands each of its listeners a copy of a change. These share one listener, and so hear of the very same
 * change: by that, screens that follow one key know that one read does for them all.
 */
export function followChanges(library: Library, follower: Follower): () => void {
  const { followers, stop } = followed.get(library) ?? listenTo(library);
  followers.add(follower);
  return () => {
    if (!followers.delete(follower) || followers.size > 0) return;
    followed.delete(library);
    stop();
  };
}

function listenTo(library: Library) {
  const followers = new Set<Follower>();
  const stop = library.onChange((change) => {
    for (const follower of [...followers]) follower(change);
  });
  followed.set(library, { followers, stop });
  return { followers, stop };
}

/** Leaves out the steps of a streamed reply: they move nothing in any list. */
export function ofLists({ inThread }: LibraryChange): boolean {
  return !inThread;
}

/** Of what happens in a session, leaves out the steps of a running turn: they come many times a second. */
export function betweenSteps(session: string): (change: LibraryChange) => boolean {
  return ({ sessionId, inThread }) => sessionId === session && !inThread;
}

/** Lets all changes through but those inside other sessions. */
export function ofSession(sessionId: string): (change: LibraryChange) => boolean {
  return (change) => change.kind !== 'events' || change.sessionId === sessionId;
}
