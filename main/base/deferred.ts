export interface Deferred<Result> {
  promise: Promise<Result>;
  resolve: (result: Result) => void;
  reject: (failure: unknown) => void;
}

/** A promise that is settled from outside. `Promise.withResolvers` does the same from Node 22 on. */
export function deferred<Result = void>(): Deferred<Result> {
  let resolve: Deferred<Result>['resolve'] = () => undefined;
  let reject: Deferred<Result>['reject'] = () => undefined;
  const promise = new Promise<Result>((fulfil, fail) => {
    resolve = fulfil;
    reject = fail;
  });
  return { promise, resolve, reject };
}
