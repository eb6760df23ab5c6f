/** Whether the words of a bubble can be marked. A finger that rests on them opens the menu, which copies. */
export const MARKING = 'none';
