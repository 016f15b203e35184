import type { MouseEvent } from 'react';

/**
 * A click handler for what must not happen twice, nor unseen: the second half of a double click lands on whatever the
 * first has put in the button's place, such as the agent's next request.
 */
export function atFirstPress(act: () => unknown) {
  return ({ detail }: MouseEvent) => {
    if (detail <= 1) act();
  };
}
