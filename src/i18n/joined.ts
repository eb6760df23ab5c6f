type Joined<Areas> = Areas extends readonly [infer First, ...infer Rest] ? First & Joined<Rest> : unknown;

/** The texts of all areas in one table. Spreading thousands of keys would take fifteen times as long, at every start. */
export function joined<Areas extends readonly object[]>(...areas: Areas) {
  return Object.assign(Object.create(null), ...areas) as { [Key in keyof Joined<Areas>]: Joined<Areas>[Key] };
}
