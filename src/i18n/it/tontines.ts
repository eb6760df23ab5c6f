import type { tontines as English } from '../en/tontines';

export const tontines: typeof English = {
  tnIntro:
    'Una tontine (njangi) che va avanti da sola. Tutti pagano alla scadenza con Mobile Money, le multe per ritardo si aggiungono automaticamente e il denaro di ogni turno va direttamente al membro a cui tocca. Non serve un tesoriere.',
  tnNew: 'Crea una tontine',
  tnJoinCode: 'Entra con un codice',
  tnEmpty: 'Non fai ancora parte di nessuna tontine.',
  tnStForming: 'In attesa di membri',
  tnStActive: 'In corso',
  tnStDone: 'Terminata',
  tnStCancelled: 'Annullata',
  tnMembersOf: (members, max) => `${members} di ${max} membri`,
  tnPerRound: (amount) => `${amount} a ogni turno`,
  tnFreqWeekly: 'ogni settimana',
  tnFreqBiweekly: 'ogni 2 settimane',
  tnFreqMonthly: 'ogni mese',
  tnOwe: (amount) => `Devi ${amount}`,
  tnReceiveOn: (date) => `Ricevi il ${date}`,
  tnStartsOn: (date) => `Inizia il ${date}`,
  tnCreateTitle: 'Nuova tontina',
  tnName: 'Nome',
  tnNamePh: 'es. Njangi delle mamme',
  tnAmount: 'Quota per membro (FCFA)',
  tnFreq: 'Ogni quanto',
  tnStart: 'Primo turno',
  tnStartIn1h: 'Tra 1 ora',
  tnStartTomorrow: 'Domani 9:00',
  tnStart3d: 'Tra 3 giorni',
  tnStart1w: 'Tra 1 settimana',
  tnStart2w: 'Tra 2 settimane',
  tnMax: 'Numero di membri (da 3 a 30)',
  tnOrder: 'Chi riceve per primo',
  tnOrderRandom: 'Sorteggio',
  tnOrderJoin: 'Ordine di ingresso',
  tnFine: 'Multa per ritardo',
  tnFineNone: 'Nessuna',
  tnFineFixed: 'Importo fisso',
  tnFinePercent: 'Percentuale',
  tnFineValueFixed: 'Multa (FCFA)',
  tnFineValuePct: 'Multa (% della quota, da 1 a 50)',
  tnGrace: 'Ore consentite dopo la scadenza (da 0 a 168)',
  tnNote: 'Regole o nota (facoltativo)',
  tnCreate: 'Crea tontine',
  tnPotInfo: (amount) => `Un gruppo completo versa ${amount} a ogni turno (chi riceve non paga il proprio turno).`,
  tnJoinTitle: 'Entra in una tontine',
  tnCodeLabel: 'Codice di invito',
  tnFind: 'Trova',
  tnCodeNotFound: 'Nessuna tontine con questo codice.',
  tnConsent: (amount, frequency) =>
    `Entrando accetti di pagare ${amount} ${frequency} con Mobile Money. Il telefono ti chiederà il PIN ogni volta. Ruzuvavi non tiene il tuo denaro: va al membro a cui tocca.`,
  tnFineNoneLine: "Non c'è multa per ritardo.",
  tnFineLine: (fine, hours) =>
    `Una quota in ritardo di più di ${hours} or${hours === 1 ? 'a' : 'e'} riceve una multa di ${fine}.`,
  tnJoinBtn: 'Entra in questa tontine',
  tnAlready: 'Fai già parte di questa tontine.',
  tnOpen: 'Apri',
  tnErrNoWallet: 'Prima aggiungi il tuo numero Mobile Money nel Portafoglio.',
  tnErrFull: 'Questa tontine è al completo.',
  tnErrStarted: 'Questa tontine è già iniziata.',
  tnErrGeneric: 'Qualcosa è andato storto. Controlla la connessione e riprova.',
  tnPot: 'Cassa di questo turno',
  tnRoundOf: (round, total) => `Turno ${round} di ${total}`,
  tnReceiver: (name) => `Riceve ${name}`,
  tnYouReceive: 'Questo turno ricevi tu',
  tnYourDues: 'Le tue quote',
  tnNoDues: 'Niente da pagare per ora.',
  tnPayNow: (amount) => `Paga ora ${amount}`,
  tnPayAuto: 'Alla scadenza il telefono ti chiede il PIN anche automaticamente.',
  tnPaying: 'In attesa del PIN sul tuo telefono…',
  tnPaidOk: 'Pagato',
  tnPending: 'Da pagare',
  tnLateTag: 'In ritardo',
  tnMissed: 'Saltata',
  tnDueBy: (date) => `Scade il ${date}`,
  tnFineTag: (amount) => `+ multa ${amount}`,
  tnMembersTitle: 'Membri',
  tnRoundsTitle: 'Turni',
  tnActivity: 'Attività',
  tnInvite: 'Codice di invito',
  tnShare: 'Condividi invito',
  tnShareText: (tontine, code) => `Entra nella mia tontine "${tontine}" su Ruzuvavi con questo codice: ${code}`,
  tnChat: 'Chat di gruppo',
  tnStartNow: 'Inizia ora',
  tnStartNowAsk: "Iniziare ora la tontine? L'ordine di ricezione viene sorteggiato e dopo nessuno può più entrare.",
  tnCancelT: 'Annulla questa tontine',
  tnCancelAsk: 'Annullare questa tontine? Non è stato ancora pagato nulla.',
  tnLeave: 'Esci',
  tnLeaveAsk: 'Uscire da questa tontine?',
  tnRemove: 'Rimuovi',
  tnAutoStart: (date) => `Inizia da sola il ${date} se sono entrati almeno 3 membri.`,
  tnTest: 'MODALITÀ TEST: non si muove denaro vero. I membri toccano "Paga ora" per simulare la loro quota.',
  tnHowTitle: 'Come funziona',
  tnHow:
    "• A ogni scadenza, ogni membro tranne chi riceve deve versare la quota.\n• Il telefono ti chiede automaticamente il PIN di Mobile Money. Puoi anche toccare Paga ora.\n• In ritardo dopo il tempo di tolleranza: si aggiunge la multa. Ancora non pagata 48 ore dopo: la quota resta dovuta e conta come saltata.\n• Il denaro viene custodito al sicuro e va direttamente a chi riceve appena il turno è completo. Chi deve ricevere ma ha quote proprie non pagate aspetta finché non le paga.\n• Nessuno può far uscire il denaro prima del tempo, nemmeno chi ha creato la tontine. Tutto è scritto nell'elenco delle attività.",
  tnStrikes: 'saltata/e',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'Tontine creata';
      case 'joined':
        return `${name} è entrato`;
      case 'left':
        return `${name} è uscito`;
      case 'removed':
        return `${name} è stato rimosso`;
      case 'started':
        return "Iniziata: l'ordine di ricezione è stato sorteggiato";
      case 'round_open':
        return `Turno ${round} aperto, riceve ${name}`;
      case 'paid':
        return `${name} ha pagato`;
      case 'fined':
        return `${name} ha preso una multa per ritardo di ${amount}`;
      case 'round_closed':
        return `Turno ${round} chiuso`;
      case 'paid_out':
        return `${name} ha ricevuto ${amount}`;
      case 'finished':
        return 'Tontine terminata';
      case 'cancelled':
        return 'Tontine annullata';
      case 'attempt_failed':
        return `${name}: pagamento non riuscito, verrà richiesto di nuovo`;
      case 'refunded':
        return `${name}: pagamento rimborsato, verrà richiesto di nuovo`;
      case 'returned':
        return `${name}: pagamento rimborsato`;
      case 'share':
        return `${name} ha scelto una parte`;
      case 'rules':
        return 'Chi ha creato la tontine ha cambiato le regole';
      case 'meeting_fine':
        return `${name}: multa di riunione di ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Mani extra e multipli',
  tnHandsHint:
    'Una mano = un turno in più: una persona può prendere 2 o 3 mani, paga per ognuna e riceve separatamente per ognuna. Un multiplo = pagare 2×, 3×… e ricevere 2×, 3× in UN SOLO turno. Ognuno riprende sempre esattamente quello che ha pagato.',
  tnMaxHands: 'Mani consentite per persona (1 = normale)',
  tnMaxMult: 'Multiplo consentito (1 = normale)',
  tnFineAbsent: 'Multa per assenza a una riunione di persona (FCFA, 0 = nessuna)',
  tnFineLateMeet: 'Multa per ritardo a una riunione di persona (FCFA, 0 = nessuna)',
  tnMeetNote:
    'Tu (che hai creato la tontine) segni chi è venuto, chi era in ritardo e chi era assente. La multa va al membro che riceve in quel turno.',
  tnTooLarge:
    'Troppo grande: quota × multiplo più grande × multiplo più grande × mani deve restare sotto 650.000 FCFA. Riducine uno.',
  tnYourShare: 'La tua parte',
  tnHandsLabel: 'Mani',
  tnMultLabel: 'Multiplo',
  tnShareLine: (hands, multiple) =>
    `${hands} mano/i × ${multiple}: ricevi ${hands} volta/e, e quello che paghi e ricevi è ${multiple} volte più grande.`,
  tnMyShare: 'La mia parte',
  tnSaveShare: 'Salva la mia parte',
  tnRulesTitle: 'Regole',
  tnEditRules: 'Cambia multe e tempo di tolleranza',
  tnRulesNote: 'Una modifica vale solo per quello che viene dopo. Tutti vengono avvisati.',
  tnSave: 'Salva',
  tnMeetTitle: 'Riunione di persona',
  tnMeetHint: 'Scegli il turno, poi segna ogni membro.',
  tnMeetRound: (round) => `Turno ${round}`,
  tnPresent: 'Presente',
  tnLateMeet: 'In ritardo',
  tnAbsent: 'Assente',
  tnAskPay: 'Chiedi a qualcuno di pagare',
  tnSponsorShareText: (tontine, code) =>
    `Per favore paga la mia quota per la tontine "${tontine}": in Ruzuvavi, Portafoglio › Tontine › Paga per un membro, codice ${code}`,
  tnPaidBy: (name) => `Pagato da ${name}`,
  tnFineKindAbsent: 'Multa per assenza',
  tnFineKindLate: 'Multa per ritardo alla riunione',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} mani`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `Multe di riunione: assenza ${absent}, ritardo ${late}.`,
  tnHandsLine: (hands, multiple) => `Fino a ${hands} mano/i per persona, multiplo fino a ×${multiple}.`,
  tnSponsorEntry: 'Paga per un membro',
  tnSponsorTitle: 'Paga per un membro',
  tnSponsorHint:
    'Inserisci il codice che ti ha inviato il membro. Non è necessario far parte della tontine. Mobile Money ti chiederà il PIN.',
  tnSponsorMember: (name) => `Per ${name}`,
  tnSponsorPayBtn: (amount) => `Paga ${amount}`,
  tnSponsorDone: 'Grazie! Il membro sa che hai pagato.',
  tnSponsorPaid: 'Questa è già pagata.',
  tnErrShare: 'Questa parte non è consentita in questa tontine, o la tontine ha troppe mani (60 al massimo).',
  tnErrTooLarge: 'Troppo grande: riduci la quota, le mani o il multiplo.',
  tnErrSponsor: 'Non puoi pagare questa quota (già pagata, in corso, o sei tu a ricevere).',
  tnErrDueChanged: "L'importo è cambiato. Controlla quello nuovo prima di pagare.",
};
