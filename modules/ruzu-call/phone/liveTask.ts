/** The name of the background task that receives positions. The entry file defines the task, so this file imports nothing. */
export const LIVE_TASK = 'RuzuLive';
