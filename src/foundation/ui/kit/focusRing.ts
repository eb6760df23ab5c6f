// The phone marks the focused control by itself.
export {};
