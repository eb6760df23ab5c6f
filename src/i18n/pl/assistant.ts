export const assistant = {
  transcriptEmpty: '(nie słychać słów)',
  transcribeUnsupported:
    'Zamiana głosu na tekst wymaga Androida 13 lub nowszego z rozpoznawaniem mowy na urządzeniu (usługi mowy Google).',
  transcribeLanguage:
    'Tego języka nie ma jeszcze na twoim telefonie. Właśnie się pobiera — spróbuj za kilka minut (Wi-Fi pomaga).',
  transcribeFailed: 'Nie udało się zamienić tej wiadomości głosowej na tekst.',
  alreadyInLanguage: 'Ta wiadomość jest już w twoim języku.',
  translateUnsupported: 'Tłumaczenie wymaga najnowszej wersji Ruzuvavi na Androidzie.',
  translateDownloadFailed:
    'Nie udało się pobrać słownika dla tego języka. Sprawdź internet (przy włączonym trybie „Maksymalne oszczędzanie danych” słownik czeka na Wi-Fi) i spróbuj ponownie.',
  translateLanguage: 'Tego języka nie można jeszcze tłumaczyć.',
  translateFailed: 'Nie udało się przetłumaczyć tej wiadomości.',
  aiSub: 'Twój asystent · odpowiada w twoim języku',
  aiNotice:
    'Ruzu AI widzi tylko to, co piszesz tutaj — nie twoje czaty. Wiadomości do Ruzu AI nie są szyfrowane end-to-end: trafiają do Anthropic (Claude), aby uzyskać odpowiedź. Sprawdzaj ważne odpowiedzi.',
  aiAsk: 'Zapytaj Ruzu AI…',
  aiClear: 'Wyczyścić tę rozmowę?',
  aiIdea1: 'Napisz uprzejmą wiadomość, która przypomni klientowi o zapłacie',
  aiIdea2: 'Przetłumacz na francuski: „Gdzie jest najbliższa apteka?”',
  aiIdea3: 'Podaj mi prosty przepis na ndolé',
  aiIdea4: 'Napisz życzenia urodzinowe dla mojej mamy',
  miniAppPhoneOnly: 'Miniaplikacje otwierają się tylko na telefonie.',
  miniAppUnavailable: 'Ta miniaplikacja jest niedostępna.',
  aiSuggestReply: 'Zaproponuj odpowiedź',
  aiSuggestReplyHint: 'Ruzu AI pisze do 3 krótkich szkiców. Nic nie zostanie wysłane, dopóki tego nie wyślesz.',
  aiSuggesting: 'Piszę propozycje…',
  aiSuggestions: 'Propozycje odpowiedzi: dotknij jednej, aby wstawić ją do pola wiadomości i zmienić.',
  aiUseDraft: (text: string) => `Wstaw do pola wiadomości: ${text}`,
  aiSuggestNote: 'Szkice napisane przez AI: sprawdź przed wysłaniem.',
  aiSuggestAgree: 'Proponuj odpowiedzi',
};
