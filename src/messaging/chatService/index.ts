/** The backend's calls about chats, groups, people, safety and calls. Each throws the backend's error as it came. */
export * from './calls';
export * from './chats';
export * from './groups';
export * from './people';
export * from './safety';
