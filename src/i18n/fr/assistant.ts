import type { assistant as English } from '../en/assistant';

export const assistant: typeof English = {
  transcriptEmpty: '(aucun mot entendu)',
  transcribeUnsupported:
    "Pour transformer la voix en texte, il faut Android 13 ou plus récent et la reconnaissance vocale sur l'appareil (services vocaux de Google).",
  transcribeLanguage:
    "Cette langue n'est pas encore sur votre téléphone. Elle se télécharge : réessayez dans quelques minutes (c'est plus rapide en Wi-Fi).",
  transcribeFailed: "Ce message vocal n'a pas pu être transformé en texte.",
  alreadyInLanguage: 'Ce message est déjà dans votre langue.',
  translateUnsupported: 'Pour traduire, il faut la dernière version de Ruzuvavi sur Android.',
  translateDownloadFailed:
    "Le dictionnaire de cette langue n'a pas pu être téléchargé. Vérifiez votre connexion (avec « Économie maximale de données », il attend le Wi-Fi) et réessayez.",
  translateLanguage: 'Cette langue ne peut pas encore être traduite.',
  translateFailed: "Ce message n'a pas pu être traduit.",
  aiSub: 'Votre assistant · répond dans votre langue',
  aiNotice:
    'Ruzu AI voit seulement ce que vous écrivez ici, pas vos discussions. Les messages à Ruzu AI ne sont pas chiffrés de bout en bout : ils sont envoyés à Anthropic (Claude) pour obtenir une réponse. Vérifiez les réponses importantes.',
  aiAsk: 'Demandez à Ruzu AI…',
  aiClear: 'Vider cette conversation ?',
  aiIdea1: 'Écris un message poli pour rappeler à un client de me payer',
  aiIdea2: 'Traduis en anglais : « Où est la pharmacie la plus proche ? »',
  aiIdea3: 'Donne-moi une recette simple de ndolé',
  aiIdea4: "Écris un message d'anniversaire pour ma mère",
  miniAppPhoneOnly: "Les mini-apps s'ouvrent seulement sur votre téléphone.",
  miniAppUnavailable: "Cette mini-app n'est pas disponible.",
  aiSuggestReply: 'Proposer une réponse',
  aiSuggestReplyHint: "Ruzu AI écrit jusqu'à 3 courts brouillons. Rien n'est envoyé tant que vous ne l'envoyez pas.",
  aiSuggesting: 'Écriture des propositions…',
  aiSuggestions:
    "Réponses proposées : appuyez sur l'une d'elles pour la mettre dans la zone de message et la modifier.",
  aiUseDraft: (text) => `Mettre dans la zone de message : ${text}`,
  aiSuggestNote: "Brouillons de l'IA : vérifiez avant d'envoyer.",
  aiSuggestAgree: 'Proposer des réponses',
};
