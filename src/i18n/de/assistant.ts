import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(keine Wörter gehört)',
  transcribeUnsupported:
    'Sprache in Text umwandeln braucht Android 13 oder neuer mit Spracherkennung auf dem Gerät (Google-Sprachdienste).',
  transcribeLanguage:
    'Diese Sprache ist noch nicht auf deinem Handy. Sie wird gerade heruntergeladen – versuche es in ein paar Minuten noch einmal (Wi-Fi hilft).',
  transcribeFailed: 'Diese Sprachnachricht konnte nicht in Text umgewandelt werden.',
  alreadyInLanguage: 'Diese Nachricht ist schon in deiner Sprache.',
  translateUnsupported: 'Zum Übersetzen brauchst du die neueste Version von Ruzuvavi auf Android.',
  translateDownloadFailed:
    'Das Wörterbuch für diese Sprache konnte nicht heruntergeladen werden. Prüfe dein Internet (bei „Maximal Daten sparen“ wartet es auf Wi-Fi) und versuche es noch einmal.',
  translateLanguage: 'Diese Sprache kann noch nicht übersetzt werden.',
  translateFailed: 'Diese Nachricht konnte nicht übersetzt werden.',
  aiSub: 'Dein Assistent · antwortet in deiner Sprache',
  aiNotice:
    'Ruzu AI sieht nur, was du hier schreibst – nicht deine Chats. Nachrichten an Ruzu AI sind nicht Ende-zu-Ende-verschlüsselt: Sie werden an Anthropic (Claude) gesendet, um eine Antwort zu bekommen. Prüfe wichtige Antworten nach.',
  aiAsk: 'Frag Ruzu AI…',
  aiClear: 'Dieses Gespräch leeren?',
  aiIdea1: 'Schreib eine höfliche Nachricht, die einen Kunden ans Bezahlen erinnert',
  aiIdea2: 'Übersetze ins Französische: „Wo ist die nächste Apotheke?“',
  aiIdea3: 'Gib mir ein einfaches Rezept für Ndolé',
  aiIdea4: 'Schreib eine Geburtstagsnachricht für meine Mutter',
  miniAppPhoneOnly: 'Mini-Apps öffnen sich nur auf deinem Handy.',
  miniAppUnavailable: 'Diese Mini-App ist nicht verfügbar.',
  aiSuggestReply: 'Antwort vorschlagen',
  aiSuggestReplyHint: 'Ruzu AI schreibt bis zu 3 kurze Entwürfe. Nichts wird gesendet, bis du es sendest.',
  aiSuggesting: 'Vorschläge werden geschrieben…',
  aiSuggestions: 'Antwortvorschläge: Tippe auf einen, um ihn ins Nachrichtenfeld zu übernehmen und zu bearbeiten.',
  aiUseDraft: (text) => `Ins Nachrichtenfeld übernehmen: ${text}`,
  aiSuggestNote: 'Entwürfe von KI: vor dem Senden prüfen.',
  aiSuggestAgree: 'Antworten vorschlagen',
};
