/** Backend requests for chats, groups, people, safety and calls. Each throws the backend's error unchanged. */
export * from './calls';
export * from './chats';
export * from './groups';
export * from './people';
export * from './safety';
