import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(geen woorden gehoord)',
  transcribeUnsupported:
    'Voor spraak naar tekst is Android 13 of nieuwer nodig, met spraakherkenning op het apparaat (spraakservices van Google).',
  transcribeLanguage:
    'Deze taal staat nog niet op je telefoon. Hij wordt nu gedownload — probeer het over een paar minuten opnieuw (Wi-Fi helpt).',
  transcribeFailed: 'Dit spraakbericht kon niet in tekst worden omgezet.',
  alreadyInLanguage: 'Dit bericht is al in jouw taal.',
  translateUnsupported: 'Om te vertalen heb je de nieuwste versie van Ruzuvavi op Android nodig.',
  translateDownloadFailed:
    'Het woordenboek voor deze taal kon niet worden gedownload. Controleer je internet (met "Maximale databesparing" aan wacht het op Wi-Fi) en probeer het opnieuw.',
  translateLanguage: 'Deze taal kan nog niet worden vertaald.',
  translateFailed: 'Dit bericht kon niet worden vertaald.',
  aiSub: 'Je assistent · antwoordt in jouw taal',
  aiNotice:
    'Ruzu AI ziet alleen wat je hier typt — niet je chats. Berichten aan Ruzu AI zijn niet end-to-end versleuteld: ze worden naar Anthropic (Claude) gestuurd om een antwoord te krijgen. Controleer belangrijke antwoorden.',
  aiAsk: 'Vraag het Ruzu AI…',
  aiClear: 'Dit gesprek wissen?',
  aiIdea1: 'Schrijf een beleefd bericht om een klant eraan te herinneren mij te betalen',
  aiIdea2: 'Vertaal in het Frans: "Waar is de dichtstbijzijnde apotheek?"',
  aiIdea3: 'Geef me een eenvoudig recept voor ndolé',
  aiIdea4: 'Schrijf een verjaardagsbericht voor mijn moeder',
  miniAppPhoneOnly: 'Mini-apps openen alleen op je telefoon.',
  miniAppUnavailable: 'Deze mini-app is niet beschikbaar.',
  aiSuggestReply: 'Antwoord voorstellen',
  aiSuggestReplyHint: 'Ruzu AI schrijft maximaal 3 korte concepten. Er wordt niets verstuurd tot jij het verstuurt.',
  aiSuggesting: 'Voorstellen worden geschreven…',
  aiSuggestions: 'Voorgestelde antwoorden: tik op een antwoord om het in het berichtvak te zetten en aan te passen.',
  aiUseDraft: (text) => `In het berichtvak zetten: ${text}`,
  aiSuggestNote: 'Concepten van AI: controleer ze voor je ze verstuurt.',
  aiSuggestAgree: 'Antwoorden voorstellen',
};
