/**
 * Holds the English texts for sending, editing and recording media, as plain strings and as
 * formatters that put a limit or a count into a sentence. The Spanish object is typed with
 * `typeof` this one, so a key added, renamed or given other arguments here has to change there
 * too.
 */
export const media = {
  // The number is printed as it comes, without conversion or rounding, so the caller passes whole
  // megabytes, not bytes.
  mediaVideoTooBig: (mb: number) =>
    `This video is too big to send, even made smaller. The limit is ${mb} MB: try a shorter video.`,
  mediaVideoTooLong: (seconds: number) =>
    `Videos can be up to ${seconds} seconds long. Trim this one in your gallery app, then send it again.`,
  mediaStatusVideoTooLong: (seconds: number) =>
    `Status videos can be up to ${seconds} seconds long. Trim this one in your gallery app, then post it again.`,
  mediaFileTooBig: (mb: number) => `This file is too big to send. The limit is ${mb} MB.`,
  // Exactly 1 takes the singular sentence; 3 gives "3 items were left out", and 0 would also take
  // the plural.
  mediaSkipped: (count: number) =>
    count === 1
      ? '1 item was left out; the others are ready to send.'
      : `${count} items were left out; the others are ready to send.`,
  mediaTab: 'Media',
  docsTab: 'Documents',
  linksTab: 'Links',
  nothingShared: 'Nothing shared here yet.',
  hdQuality: 'HD quality',
  crop: 'Crop',
  rotate: 'Rotate',
  draw: 'Draw',
  addText: 'Add text',
  undo: 'Undo',
  addCaption: 'Add a caption…',
  recordVideoMessage: 'Record a video message',
  holdToRecordVideo:
    'Hold to record a round video, let go to send. Slide up to lock, left to cancel. A tap switches back to voice messages.',
  switchToVoiceMessage: 'Switch to voice messages',
  sendVideoMessage: 'Send video message',
  stopAndReview: 'Stop and watch before sending',
  discardVideoMessage: 'Delete video message',
  lowStorage: "There isn't enough free space on this phone. Free up some space and try again.",
  recordingInterrupted: 'Recording stopped. You can still send it or delete it.',
  cameraUnavailable: "The camera couldn't start. Close other apps that use it and try again.",
};
