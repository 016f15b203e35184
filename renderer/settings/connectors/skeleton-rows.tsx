import { SkeletonRow } from '../rows/row.tsx';

/** Connectors on their way. */
export function SkeletonRows() {
  return (
    <>
      <SkeletonRow />
      <SkeletonRow />
    </>
  );
}
