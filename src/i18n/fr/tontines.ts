import type { tontines as English } from '../en/tontines';
import { s } from './words';

export const tontines: typeof English = {
  tnIntro:
    "Une tontine (njangi) qui marche toute seule. Chacun paie sa cotisation par Mobile Money à la date limite, les amendes de retard s'ajoutent automatiquement, et l'argent de chaque tour va directement au membre dont c'est le tour. Pas besoin de trésorier.",
  tnNew: 'Créer une tontine',
  tnJoinCode: 'Rejoindre avec un code',
  tnEmpty: 'Vous ne participez encore à aucune tontine.',
  tnStForming: 'En attente de membres',
  tnStActive: 'En cours',
  tnStDone: 'Terminée',
  tnStCancelled: 'Annulée',
  tnMembersOf: (members, max) => `${members} sur ${max} membre${s(max)}`,
  tnPerRound: (amount) => `${amount} par tour`,
  tnFreqWeekly: 'chaque semaine',
  tnFreqBiweekly: 'toutes les 2 semaines',
  tnFreqMonthly: 'chaque mois',
  tnOwe: (amount) => `Vous devez ${amount}`,
  tnReceiveOn: (date) => `Vous recevez le ${date}`,
  tnStartsOn: (date) => `Commence le ${date}`,
  tnCreateTitle: 'Nouvelle tontine',
  tnName: 'Nom',
  tnNamePh: 'ex. Njangi des mamans',
  tnAmount: 'Cotisation par membre (FCFA)',
  tnFreq: 'À quel rythme',
  tnStart: 'Premier tour',
  tnStartIn1h: 'Dans 1 heure',
  tnStartTomorrow: 'Demain à 9h00',
  tnStart3d: 'Dans 3 jours',
  tnStart1w: 'Dans 1 semaine',
  tnStart2w: 'Dans 2 semaines',
  tnMax: 'Nombre de membres (3 à 30)',
  tnOrder: 'Qui reçoit en premier',
  tnOrderRandom: 'Tirage au sort',
  tnOrderJoin: "Ordre d'arrivée",
  tnFine: 'Amende de retard',
  tnFineNone: 'Aucune',
  tnFineFixed: 'Montant fixe',
  tnFinePercent: 'Pourcentage',
  tnFineValueFixed: 'Amende (FCFA)',
  tnFineValuePct: 'Amende (% de la cotisation, 1 à 50)',
  tnGrace: 'Heures accordées après la date limite (0 à 168)',
  tnNote: 'Règles ou remarque (facultatif)',
  tnCreate: 'Créer la tontine',
  tnPotInfo: (amount) =>
    `Un groupe complet verse ${amount} par tour (la personne qui reçoit ne cotise pas pour son propre tour).`,
  tnJoinTitle: 'Rejoindre une tontine',
  tnCodeLabel: "Code d'invitation",
  tnFind: 'Rechercher',
  tnCodeNotFound: 'Aucune tontine avec ce code.',
  tnConsent: (amount, frequency) =>
    `En rejoignant cette tontine, vous acceptez de payer ${amount} ${frequency} par Mobile Money. Votre téléphone vous demandera votre code PIN Mobile Money à chaque fois. Ruzuvavi ne garde pas votre argent : il va au membre dont c'est le tour.`,
  tnFineNoneLine: "Il n'y a pas d'amende de retard.",
  tnFineLine: (fine, hours) =>
    `Une cotisation en retard de plus de ${hours} heure${s(hours)} entraîne une amende de ${fine}.`,
  tnJoinBtn: 'Rejoindre cette tontine',
  tnAlready: 'Vous êtes déjà dans cette tontine.',
  tnOpen: 'Ouvrir',
  tnErrNoWallet: "Ajoutez d'abord votre numéro Mobile Money dans Portefeuille.",
  tnErrFull: 'Cette tontine est complète.',
  tnErrStarted: 'Cette tontine a déjà commencé.',
  tnErrGeneric: 'Il y a eu un problème. Vérifiez votre connexion et réessayez.',
  tnPot: 'Cagnotte de ce tour',
  tnRoundOf: (round, total) => `Tour ${round} sur ${total}`,
  tnReceiver: (name) => `${name} reçoit`,
  tnYouReceive: "C'est vous qui recevez ce tour",
  tnYourDues: 'Vos cotisations',
  tnNoDues: 'Rien à payer pour le moment.',
  tnPayNow: (amount) => `Payer ${amount} maintenant`,
  tnPayAuto: 'À la date limite, votre téléphone vous demande aussi votre code PIN Mobile Money automatiquement.',
  tnPaying: 'En attente de votre code PIN Mobile Money sur votre téléphone…',
  tnPaidOk: 'Payée',
  tnPending: 'À payer',
  tnLateTag: 'En retard',
  tnMissed: 'Manquée',
  tnDueBy: (date) => `Date limite : ${date}`,
  tnFineTag: (amount) => `+ amende ${amount}`,
  tnMembersTitle: 'Membres',
  tnRoundsTitle: 'Tours',
  tnActivity: 'Activité',
  tnInvite: "Code d'invitation",
  tnShare: "Partager l'invitation",
  tnShareText: (tontine, code) => `Rejoins ma tontine « ${tontine} » sur Ruzuvavi avec ce code : ${code}`,
  tnChat: 'Discussion du groupe',
  tnStartNow: 'Commencer maintenant',
  tnStartNowAsk:
    "Commencer la tontine maintenant ? L'ordre de passage sera fixé et personne ne pourra plus la rejoindre.",
  tnCancelT: 'Annuler cette tontine',
  tnCancelAsk: "Annuler cette tontine ? Rien n'a encore été payé.",
  tnLeave: 'Quitter',
  tnLeaveAsk: 'Quitter cette tontine ?',
  tnRemove: 'Retirer',
  tnAutoStart: (date) => `Elle commence toute seule le ${date} si au moins 3 membres l'ont rejointe.`,
  tnTest: 'MODE TEST : aucun argent réel ne circule. Les membres appuient sur « Payer » pour simuler leur cotisation.',
  tnHowTitle: 'Comment ça marche',
  tnHow:
    "• À chaque date limite, tous les membres doivent la cotisation, sauf la personne qui reçoit.\n• Votre téléphone vous demande automatiquement votre code PIN Mobile Money. Vous pouvez aussi appuyer sur « Payer ».\n• En retard après le délai accordé : l'amende est ajoutée. Toujours pas payée 48 heures plus tard : la cotisation reste due et compte comme manquée.\n• L'argent est mis de côté en sécurité, puis va directement à la personne qui reçoit dès que le tour est complet. Si cette personne doit encore des cotisations, elle attend de les avoir payées.\n• Personne ne peut verser l'argent avant, pas même le créateur. Tout est écrit dans la liste d'activité.",
  tnStrikes: 'manquée(s)',
  tnEvent: (kind, name, round, amount) => {
    switch (kind) {
      case 'created':
        return 'Tontine créée';
      case 'joined':
        return `${name} a rejoint la tontine`;
      case 'left':
        return `${name} est parti(e)`;
      case 'removed':
        return `${name} a été retiré(e)`;
      case 'started':
        return "Commencée : l'ordre de passage est fixé";
      case 'round_open':
        return `Tour ${round} ouvert, ${name} reçoit`;
      case 'paid':
        return `${name} a payé`;
      case 'fined':
        return `${name} a une amende de retard de ${amount}`;
      case 'round_closed':
        return `Tour ${round} terminé`;
      case 'paid_out':
        return `${name} a reçu ${amount}`;
      case 'finished':
        return 'Tontine terminée';
      case 'cancelled':
        return 'Tontine annulée';
      case 'attempt_failed':
        return `${name} : le paiement n'a pas abouti, il sera demandé à nouveau`;
      case 'refunded':
        return `${name} : paiement remboursé, il sera demandé à nouveau`;
      case 'returned':
        return `${name} : paiement remboursé`;
      case 'share':
        return `${name} a choisi sa part`;
      case 'rules':
        return 'Le créateur a changé les règles';
      case 'meeting_fine':
        return `${name} : amende de réunion de ${amount}`;
      default:
        return kind;
    }
  },
  tnHandsTitle: 'Mains en plus et multiples',
  tnHandsHint:
    "Une main = un tour de plus : une personne peut prendre 2 ou 3 mains, elle paie pour chacune et reçoit séparément pour chacune. Un multiple = payer 2×, 3×… et recevoir 2×, 3× en UN SEUL tour. Chacun récupère toujours exactement ce qu'il a payé.",
  tnMaxHands: 'Mains autorisées par personne (1 = normal)',
  tnMaxMult: 'Multiple autorisé (1 = normal)',
  tnFineAbsent: 'Amende pour absence à une réunion en personne (FCFA, 0 = aucune)',
  tnFineLateMeet: 'Amende pour retard à une réunion en personne (FCFA, 0 = aucune)',
  tnMeetNote:
    "Vous (le créateur) notez qui est venu, qui était en retard et qui était absent. L'amende va au membre qui reçoit ce tour-là.",
  tnTooLarge:
    "Trop élevé : cotisation × plus grand multiple × plus grand multiple × mains doit rester en dessous de 650 000 FCFA. Baissez l'une de ces valeurs.",
  tnYourShare: 'Votre part',
  tnHandsLabel: 'Mains',
  tnMultLabel: 'Multiple',
  tnShareLine: (hands, multiple) =>
    `${hands} main(s) × ${multiple} : vous recevez ${hands} fois, et ce que vous payez et recevez est multiplié par ${multiple}.`,
  tnMyShare: 'Ma part',
  tnSaveShare: 'Enregistrer ma part',
  tnRulesTitle: 'Règles',
  tnEditRules: 'Changer les amendes et le délai accordé',
  tnRulesNote: 'Un changement ne compte que pour la suite. Tout le monde est prévenu.',
  tnSave: 'Enregistrer',
  tnMeetTitle: 'Réunion en personne',
  tnMeetHint: 'Choisissez le tour, puis indiquez la présence de chaque membre.',
  tnMeetRound: (round) => `Tour ${round}`,
  tnPresent: 'Présent',
  tnLateMeet: 'En retard',
  tnAbsent: 'Absent',
  tnAskPay: "Demander à quelqu'un de payer",
  tnSponsorShareText: (tontine, code) =>
    `Merci de payer ma cotisation pour la tontine « ${tontine} » : dans Ruzuvavi, Portefeuille › Tontines › Payer pour un membre, code ${code}`,
  tnPaidBy: (name) => `Payée par ${name}`,
  tnFineKindAbsent: "Amende d'absence",
  tnFineKindLate: 'Amende de retard (réunion)',
  tnShareTag: (hands, multiple) =>
    [hands > 1 && `${hands} mains`, multiple > 1 && `×${multiple}`].filter(Boolean).join(' '),
  tnMeetFineLine: (absent, late) => `Amendes de réunion : absence ${absent}, retard ${late}.`,
  tnHandsLine: (hands, multiple) => `Jusqu'à ${hands} main(s) par personne, multiple jusqu'à ×${multiple}.`,
  tnSponsorEntry: 'Payer pour un membre',
  tnSponsorTitle: 'Payer pour un membre',
  tnSponsorHint:
    "Entrez le code que le membre vous a envoyé. Vous n'avez pas besoin d'être dans la tontine. Votre code PIN Mobile Money vous sera demandé.",
  tnSponsorMember: (name) => `Pour ${name}`,
  tnSponsorPayBtn: (amount) => `Payer ${amount}`,
  tnSponsorDone: 'Merci ! Le membre sait que vous avez payé.',
  tnSponsorPaid: 'Cette cotisation est déjà payée.',
  tnErrShare: "Cette part n'est pas autorisée dans cette tontine, ou la tontine a trop de mains (60 au maximum).",
  tnErrTooLarge: 'Trop élevé : baissez la cotisation, les mains ou le multiple.',
  tnErrSponsor: "Vous ne pouvez pas payer ceci (déjà payé, en cours, ou c'est vous qui recevez).",
  tnErrDueChanged: 'Le montant a changé. Vérifiez le nouveau avant de payer.',
};
