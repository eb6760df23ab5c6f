export const assistant = {
  transcriptEmpty: '(no words heard)',
  transcribeUnsupported:
    'Voice to text needs Android 13 or newer with on-device speech recognition (Google speech services).',
  transcribeLanguage:
    "This language isn't on your phone yet. It's downloading now — try again in a few minutes (Wi-Fi helps).",
  transcribeFailed: "Couldn't turn this voice message into text.",
  alreadyInLanguage: 'This message is already in your language.',
  translateUnsupported: 'Translating needs the latest version of Ruzuvavi on Android.',
  translateDownloadFailed:
    'Couldn\'t download the dictionary for this language. Check your internet (with "Maximum data saving" on, it waits for Wi-Fi) and try again.',
  translateLanguage: "This language can't be translated yet.",
  translateFailed: "Couldn't translate this message.",
  aiSub: 'Your assistant · answers in your language',
  aiNotice:
    'Ruzu AI only sees what you type here — not your chats. Messages to Ruzu AI are not end-to-end encrypted: they are sent to Anthropic (Claude) to get an answer. Check important answers.',
  aiAsk: 'Ask Ruzu AI…',
  aiClear: 'Clear this conversation?',
  aiIdea1: 'Write a polite message to remind a customer to pay me',
  aiIdea2: 'Translate into French: "Where is the nearest pharmacy?"',
  aiIdea3: 'Give me a simple recipe for ndolé',
  aiIdea4: 'Write a birthday message for my mother',
  miniAppPhoneOnly: 'Mini-apps open only on your phone.',
  miniAppUnavailable: "This mini-app isn't available.",
  aiSuggestReply: 'Suggest reply',
  aiSuggestReplyHint: 'Ruzu AI writes up to 3 short drafts. Nothing is sent until you send it.',
  aiSuggesting: 'Writing suggestions…',
  aiSuggestions: 'Suggested replies: tap one to put it in the message box and edit it.',
  aiUseDraft: (text: string) => `Put in the message box: ${text}`,
  aiSuggestNote: 'Drafts by AI: check before sending.',
  aiSuggestAgree: 'Suggest replies',
};
