/** A set that holds only the last so many things added to it. */
export function createRecentSet<Member>(most: number) {
  const members = new Set<Member>();
  return {
    has: (member: Member) => members.has(member),
    add(member: Member): void {
      members.add(member);
      for (const oldest of members) {
        if (members.size <= most) return;
        members.delete(oldest);
      }
    },
  };
}
