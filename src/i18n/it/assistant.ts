import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(nessuna parola sentita)',
  transcribeUnsupported:
    'La trascrizione della voce richiede Android 13 o successivo con il riconoscimento vocale sul dispositivo (servizi vocali di Google).',
  transcribeLanguage:
    'Questa lingua non è ancora sul tuo telefono. È in corso il download — riprova tra qualche minuto (il Wi-Fi aiuta).',
  transcribeFailed: 'Impossibile trasformare in testo questo messaggio vocale.',
  alreadyInLanguage: 'Questo messaggio è già nella tua lingua.',
  translateUnsupported: "Per tradurre serve l'ultima versione di Ruzuvavi su Android.",
  translateDownloadFailed:
    'Impossibile scaricare il dizionario di questa lingua. Controlla internet (con "Massimo risparmio dati" attivo, aspetta il Wi-Fi) e riprova.',
  translateLanguage: 'Questa lingua non si può ancora tradurre.',
  translateFailed: 'Impossibile tradurre questo messaggio.',
  aiSub: 'Il tuo assistente · risponde nella tua lingua',
  aiNotice:
    'Ruzu AI vede solo quello che scrivi qui, non le tue chat. I messaggi a Ruzu AI non sono crittografati end-to-end: vengono inviati ad Anthropic (Claude) per avere una risposta. Verifica le risposte importanti.',
  aiAsk: 'Chiedi a Ruzu AI…',
  aiClear: 'Svuotare questa conversazione?',
  aiIdea1: 'Scrivi un messaggio gentile per ricordare a un cliente di pagarmi',
  aiIdea2: 'Traduci in francese: "Dov\'è la farmacia più vicina?"',
  aiIdea3: 'Dammi una ricetta semplice per il ndolé',
  aiIdea4: 'Scrivi un messaggio di compleanno per mia madre',
  miniAppPhoneOnly: 'Le mini-app si aprono solo sul telefono.',
  miniAppUnavailable: 'Questa mini-app non è disponibile.',
  aiSuggestReply: 'Suggerisci risposta',
  aiSuggestReplyHint: 'Ruzu AI scrive fino a 3 brevi bozze. Non viene inviato nulla finché non lo invii tu.',
  aiSuggesting: 'Scrivo dei suggerimenti…',
  aiSuggestions: 'Risposte suggerite: toccane una per metterla nella casella del messaggio e modificarla.',
  aiUseDraft: (text) => `Metti nella casella del messaggio: ${text}`,
  aiSuggestNote: "Bozze fatte dall'IA: controlla prima di inviare.",
  aiSuggestAgree: 'Suggerisci risposte',
};
