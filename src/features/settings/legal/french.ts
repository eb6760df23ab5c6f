/*
 * Holds the French wording of the legal documents as one constant object, with no logic of its
 * own. Each document has a title, an intro and a list of sections, and each section pairs a
 * heading `h` with an array `p` of paragraphs, so order in the arrays is reading order. Operator
 * details and time limits are not written out but stand as names in braces, which fillLegal swaps
 * for values when it is given the text. It must be called with 'fr' for this wording: any other
 * language code picks the English half of a value, putting "30 days" inside a French sentence.
 */
import type { LegalSet } from './types';

/**
 * A placeholder must match a key of DETAILS exactly, in capitals and underscores; an unknown name
 * stays in the text with its braces, and an empty value shows as "[à compléter]". Units differ:
 * RELEASE_DAYS is a bare number, so "{RELEASE_DAYS} jours" becomes "7 jours", while
 * RETENTION_DELETE brings its own unit and becomes "30 jours", so adding "jours" after it would
 * double the word. Section numbers are typed into the headings, so inserting a section means
 * renumbering those after it. Section 1 of `terms` counts and names the six other documents, so
 * adding, removing or retitling one means editing that sentence too.
 */
export const french: LegalSet = {
  terms: {
    title: "Conditions d'utilisation",
    intro:
      "Ces conditions sont un accord entre vous et {COMPANY} (« nous ») au sujet de Ruzuvavi. Toute personne qui utilise Ruzuvavi les accepte. Lisez-les, s'il vous plaît : elles disent ce que vous pouvez attendre de nous, et ce que nous attendons de vous.",
    sections: [
      {
        h: '1. Qui nous sommes et quels documents en font partie',
        p: [
          'Ruzuvavi est exploité par {COMPANY}.',
          'Six autres documents font partie de ces conditions : la Politique de confidentialité, le Programme de protection des acheteurs et des vendeurs, les Conditions du portefeuille et des paiements, les Conditions des vendeurs, les Règles de la communauté et les Mentions légales et avertissements. Les Conditions des vendeurs ne concernent que les personnes qui ouvrent une boutique.',
          "Vous les trouvez tous dans l'application, sous Moi → Infos légales, en français et en anglais.",
        ],
      },
      {
        h: '2. Qui peut utiliser Ruzuvavi',
        p: [
          "Vous pouvez utiliser Ruzuvavi si la loi de votre pays vous permet d'accepter vous-même ces conditions. Si vous êtes trop jeune pour cela, un parent ou un tuteur doit les accepter pour vous et surveiller votre utilisation.",
          'La fonction Personnes à proximité est réservée aux adultes de 18 ans et plus.',
          "Vous ne pouvez pas utiliser Ruzuvavi si nous avons fermé un de vos comptes parce que les règles n'étaient pas respectées, ou si la loi vous l'interdit.",
        ],
      },
      {
        h: '3. Votre compte et sa sécurité',
        p: [
          "Un compte appartient à un numéro de téléphone. Vous vous connectez avec un code que nous envoyons à ce numéro, ou avec une clé d'accès sur votre téléphone. Utilisez seulement un numéro qui est à vous, et donnez votre vrai nom ou celui sous lequel on vous connaît.",
          'Ne donnez jamais à personne un code de connexion, votre code PIN, votre code de récupération ou votre mot de passe de sauvegarde. Nous ne les demandons jamais dans une discussion ou un appel.',
          "Vous êtes responsable de ce qui est fait avec votre compte, jusqu'à ce que vous nous disiez que quelqu'un d'autre s'en est emparé. Sous Moi → Appareils liés, vous voyez qui s'est connecté et vous pouvez déconnecter les ordinateurs.",
          'Nous ne connaissons ni votre code de récupération ni votre mot de passe de sauvegarde. Si vous les perdez, personne ne peut ouvrir la sauvegarde, pas même nous.',
        ],
      },
      {
        h: '4. Le service',
        p: [
          "Avec Ruzuvavi, vous écrivez des messages, vous appelez, vous partagez des statuts, vous suivez des chaînes, vous achetez et vendez, et vous payez par Mobile Money. Certaines fonctions ont besoin d'une autorisation de votre téléphone, d'un certain téléphone ou d'un de nos partenaires, et manquent là où cela manque.",
          "Nous améliorons Ruzuvavi sans cesse. Des fonctions peuvent changer, et certaines peuvent s'arrêter. Si une chose que vous avez payée s'arrête plus tôt que prévu, nous vous remboursons la part que vous n'avez pas pu utiliser.",
          'Il vous faut une connexion à Internet. Votre opérateur peut vous facturer les données.',
        ],
      },
      {
        h: '5. Ce que vous écrivez et partagez',
        p: [
          "Ce que vous écrivez, enregistrez, photographiez et partagez reste à vous. Vous nous permettez de le stocker, de le transmettre et de le montrer aux personnes à qui vous le destinez, autant que le service en a besoin et aussi longtemps qu'il s'y trouve.",
          'Vous en êtes responsable. Partagez seulement ce que vous avez le droit de partager, et respectez les Règles de la communauté.',
          "Il est interdit d'attaquer ou de surcharger le service, de lire des données de façon automatique, de créer des comptes en masse ou d'essayer d'entrer dans les comptes des autres.",
        ],
      },
      {
        h: '6. Messages privés, discussions de marché et contenus publics',
        p: [
          'Les messages et les appels privés, entre deux personnes ou en groupe, sont chiffrés de bout en bout : seules les personnes de la discussion peuvent les lire ou les entendre. Nous ne le pouvons pas.',
          "Les discussions de marché, entre un client et une boutique, sont verrouillées elles aussi, mais autrement. Pour qu'un litige puisse être tranché, elles sont conservées, ne peuvent pas être supprimées, et nous pouvons les ouvrir avec une clé spéciale, seulement quand un litige est signalé. Chaque ouverture est enregistrée.",
          "Les chaînes, les pages des boutiques, les produits et les avis sont publics. Tout le monde peut les lire, et nous pouvons les retirer s'ils ne respectent pas les règles.",
        ],
      },
      {
        h: '7. Boutiques, commandes et paiements',
        p: [
          'Les boutiques sur Ruzuvavi appartiennent aux personnes qui les tiennent. Quand vous achetez quelque chose, votre contrat est avec le vendeur et non avec nous.',
          "Les paiements passent par Mobile Money. Les Conditions du portefeuille et des paiements disent comment, et le Programme de protection des acheteurs et des vendeurs dit quand nous gardons votre argent jusqu'à ce que vous ayez reçu votre achat.",
        ],
      },
      {
        h: '8. Frais et impôts',
        p: [
          "Les messages et les appels ne coûtent rien sur Ruzuvavi. Ce qui coûte quelque chose montre son prix avant que vous l'acceptiez.",
          'Votre opérateur de Mobile Money peut prendre ses propres frais. Les vendeurs paient les frais de leur formule sur les ventes protégées.',
          "Chaque personne paie les impôts sur ce qu'elle gagne. Les prix des boutiques sont les prix définitifs du vendeur, sauf si la boutique dit autre chose.",
        ],
      },
      {
        h: '9. Ruzu AI et traduction',
        p: [
          "Ruzu AI répond à des questions, résume des discussions et propose des réponses. C'est une machine, et elle peut se tromper. Vérifiez ce qui est important, et ne vous y fiez pas pour la santé, le droit ou l'argent.",
          "Les messages d'une discussion ne vont à Ruzu AI que si vous demandez un résumé ou une réponse, et seulement après votre accord.",
          'Les messages sont traduits et les messages vocaux transcrits sur votre propre téléphone, si votre téléphone en est capable.',
        ],
      },
      {
        h: '10. Suspendre, fermer et supprimer un compte',
        p: [
          'Vous pouvez supprimer votre compte à tout moment sous Moi → Supprimer mon compte. La Politique de confidentialité dit ce qui est effacé et ce qui reste.',
          "Nous pouvons limiter ou suspendre un compte qui ne respecte pas ces conditions, met les autres en danger ou sert à la fraude. Quand c'est possible, nous prévenons d'abord et disons pourquoi. Vous pouvez nous demander de revoir la décision.",
          "L'argent qui est encore en route est d'abord réglé : un compte ne peut pas être supprimé avant.",
        ],
      },
      {
        h: '11. Notre nom et notre logiciel',
        p: [
          "L'application, son apparence et le nom Ruzuvavi appartiennent à {COMPANY} ou sont utilisés avec autorisation. Vous pouvez utiliser l'application pour ce à quoi elle sert. Vous ne pouvez pas la copier, la vendre ni vous faire passer pour nous.",
          "Des parties de l'application viennent d'autres auteurs, sous des licences libres. Ces licences s'appliquent à ces parties.",
        ],
      },
      {
        h: "12. Services d'autres entreprises",
        p: [
          "Certaines fonctions utilisent des services d'autres entreprises : opérateurs de Mobile Money, cartes, collections de GIF, mini-applications. Leurs propres conditions s'y appliquent. Nous les choisissons avec soin, mais nous ne les exploitons pas.",
          'Un lien dans un message mène hors de Ruzuvavi. Nous ne vérifions pas où il mène.',
        ],
      },
      {
        h: '13. Absence de garantie et limites de notre responsabilité',
        p: [
          "Nous faisons de notre mieux pour que Ruzuvavi fonctionne et reste sûr, mais nous ne pouvons pas promettre qu'il marche toujours, qu'il n'a pas d'erreurs ou qu'il garde chaque message pour toujours. Sauvegardez ce qui compte pour vous.",
          "Nous sommes responsables sans limite des dommages que nous causons exprès ou par négligence grave, des atteintes à la vie et à la santé, et partout où la loi n'admet pas de limite.",
          'Dans tous les autres cas, nous ne répondons que des dommages habituels et prévisibles, et non du manque à gagner. Nous ne répondons pas de ce que les utilisateurs se font entre eux.',
        ],
      },
      {
        h: '14. Votre responsabilité',
        p: [
          "Si vous ne respectez pas ces conditions ou la loi, exprès ou par négligence, et que cela coûte de l'argent à nous ou à d'autres, vous devez le rembourser.",
        ],
      },
      {
        h: '15. Changements de ces conditions',
        p: [
          'Nous pouvons changer ces conditions quand le service ou la loi change. La version est indiquée en haut de chaque document.',
          "Nous annonçons dans l'application les changements importants avant qu'ils s'appliquent. Si vous n'êtes pas d'accord, vous pouvez supprimer votre compte. Continuer à utiliser Ruzuvavi ensuite, c'est accepter la nouvelle version.",
        ],
      },
      {
        h: '16. Droit applicable et litiges',
        p: [
          "Si quelque chose s'est mal passé, écrivez-nous d'abord. La plupart des problèmes se règlent ainsi.",
          "Ce qui ne peut pas se régler est tranché par les tribunaux de {COURT}, selon le droit qui s'y applique. Si la loi du pays où vous vivez vous protège mieux comme consommateur, vous gardez cette protection.",
        ],
      },
      {
        h: '17. Contact',
        p: ['{COMPANY}', '{ADDRESS}', '{EMAIL}'],
      },
    ],
  },

  privacy: {
    title: 'Politique de confidentialité',
    intro:
      "Ruzuvavi est fait pour que nous en sachions le moins possible sur vous. Cette page dit ce que nous savons quand même, à quoi cela sert, qui d'autre le voit et ce que vous pouvez y changer.",
    sections: [
      {
        h: '1. Qui est responsable',
        p: ['{COMPANY}, {ADDRESS}, est responsable de vos données. Questions sur la protection des données : {EMAIL}.'],
      },
      {
        h: '2. Ce que nous recueillons',
        p: [
          "Compte : votre numéro de téléphone, votre nom et, si vous les ajoutez, une photo, une ligne sur vous et un nom d'utilisateur. Aussi vos choix de confidentialité, la langue de l'application, le moment où vous l'avez ouverte pour la dernière fois, et les noms des appareils sur lesquels vous vous êtes connecté, pour les 50 dernières fois.",
          "Contacts : si vous le permettez, l'application envoie à notre serveur les numéros de votre carnet d'adresses pour trouver qui est sur Ruzuvavi. Nous ne gardons pas ces numéros, et les noms ne quittent jamais votre téléphone. Seulement si vous bloquez les messages de numéros inconnus ou ne faites pas sonner les inconnus, nous gardons la liste des comptes qui font partie de vos contacts, jusqu'à ce que vous désactiviez ce choix.",
          "Messages et fichiers : nous les stockons pour qu'ils arrivent sur tous les appareils des personnes de la discussion. Leur contenu est chiffré de bout en bout, et nous n'avons pas les clés. Nous voyons qui est dans une discussion, qui a envoyé quelque chose et quand, de quel genre et de quelle taille, qui l'a lu, les réactions et les votes, ainsi que les noms, les photos et les descriptions des groupes. Dans une discussion avec quelqu'un dont l'application n'a pas encore créé ses clés, les messages sont protégés en chemin mais pas de bout en bout ; l'application verrouille la discussion dès qu'elle le peut.",
          "Appels : qui a appelé qui, quand et combien de temps. Le son et l'image sont chiffrés d'un téléphone à l'autre. Pendant deux semaines, nous gardons des notes sur la qualité de la connexion, et pendant 90 jours des chiffres sur la qualité de l'image par modèle de téléphone, sans les personnes.",
          "Discussions de marché, boutiques et commandes : les discussions entre clients et boutiques, les commandes avec ce qu'il faut pour la livraison, les avis, et ce que les vendeurs écrivent sur leur boutique.",
          "Paiements : le montant, l'heure, le motif, les personnes, les numéros Mobile Money et la réponse de l'opérateur. Votre code PIN Mobile Money n'est jamais tapé dans Ruzuvavi ; nous ne le voyons pas.",
          "Personnes à proximité : seulement si vous activez cette fonction, et seulement pendant l'heure où vous voulez être visible, la zone d'environ un kilomètre où vous êtes. Votre position exacte ne quitte pas votre téléphone. Une position que vous envoyez dans une discussion est chiffrée comme tout message.",
          "Appareil et données techniques : le type de téléphone ou de navigateur, la version de l'application et l'identifiant par lequel les notifications vous parviennent. Nos serveurs voient votre adresse Internet, comme tout serveur, et s'en servent contre les abus.",
          "Signalements et blocages : les personnes que vous avez bloquées, et ce que vous nous signalez. Si vous signalez quelqu'un, vous voyez ce qui part avec le signalement avant de l'envoyer.",
          "IA et traduction : ce que vous écrivez à Ruzu AI, et les messages que vous lui laissez résumer ou auxquels elle doit répondre, passent par notre serveur jusqu'au fournisseur d'IA. Nous ne les gardons pas ; nous comptons seulement combien de fois vous demandez par jour. La traduction des messages et la transcription des messages vocaux se font sur votre téléphone.",
        ],
      },
      {
        h: '3. À quoi cela sert, et pourquoi nous en avons le droit',
        p: [
          "Pour fournir le service que vous avez demandé : compte, messages, appels, commandes et paiements. Sans ces données, il n'y a pas de service.",
          "Pour le garder sûr : contre la fraude, les messages indésirables et les intrusions. C'est dans notre intérêt et dans celui de toutes les personnes qui utilisent Ruzuvavi.",
          'Parce que la loi le veut : pour la comptabilité, les impôts et les demandes légales des autorités.',
          "Parce que vous avez dit oui : contacts, position, appareil photo, micro, notifications, Personnes à proximité et Ruzu AI. Vous pouvez revenir là-dessus à tout moment, dans l'application ou dans les réglages de votre téléphone.",
          "Nous ne montrons pas de publicité d'autres entreprises, nous ne vendons pas vos données, et nous ne lisons pas vos messages pour savoir ce que vous aimez.",
        ],
      },
      {
        h: '4. Les discussions de marché sont différentes',
        p: [
          "Une discussion avec une boutique porte la mention « Discussion du Marché ». Ses messages sont verrouillés pour vous deux et pour une clé que nous gardons en cas de litige. Nous ne l'utilisons que si l'un de vous signale un litige, et chaque ouverture est enregistrée.",
          "Ces messages ne peuvent pas être supprimés, pour que personne ne fasse disparaître une promesse. Tant que vous n'avez pas commandé, la boutique ne vous voit que sous un code, et non avec votre nom et votre numéro.",
        ],
      },
      {
        h: "5. Qui d'autre reçoit des données",
        p: [
          "Les autres utilisateurs : ils voient ce que vous partagez avec eux et ce que vos choix de confidentialité permettent. Toute personne qui discute avec vous peut voir votre numéro de téléphone, sauf dans une discussion de marché tant que vous n'avez pas commandé.",
          "Des entreprises qui travaillent pour nous, chacune avec seulement ce qu'il lui faut : pour les serveurs et le stockage, les codes de connexion par SMS, la transmission des appels, les notifications, Mobile Money, la recherche de GIF et Ruzu AI. Une notification ne contient aucun texte lisible d'un message chiffré.",
          "Si vous activez l'interprète en direct pendant un appel, le son de l'appel va à l'entreprise qui le traduit. Si vous chargez un GIF, une carte ou une page web, son fournisseur voit votre adresse Internet.",
          'Les autorités : seulement si la loi nous y oblige, et seulement ce que nous avons. Nous ne pouvons pas remettre ce que nous ne pouvons pas lire.',
        ],
      },
      {
        h: "6. Données dans d'autres pays",
        p: [
          "Nos serveurs et certaines des entreprises qui travaillent pour nous peuvent se trouver dans d'autres pays que le vôtre. Nous choisissons des fournisseurs qui protègent bien les données, et nous les y obligeons par contrat.",
        ],
      },
      {
        h: '7. Combien de temps nous gardons les données',
        p: [
          'Aussi longtemps que vous avez votre compte, sauf si autre chose est dit ici. Les messages éphémères sont effacés quand leur temps est écoulé, les statuts après 24 heures, sauf si vous les gardez.',
          'Discussions de marché : {RETENTION_MARKET}.',
          "Paiements et comptabilité, aussi longtemps que la loi l'exige : {RETENTION_PAYMENTS}.",
          'Quand vous supprimez votre compte, votre profil, votre photo, vos réglages, vos statuts, vos autocollants, vos sauvegardes et vos clés sont effacés. Ce qui peut en rester dans les copies de sécurité de nos serveurs disparaît dans un délai de {RETENTION_DELETE}.',
          "Certaines choses restent : les messages que d'autres ont reçus de vous restent dans leurs discussions, les commandes et les paiements restent dans les comptes, les avis restent sans votre nom, et un numéro que quelqu'un a bloqué reste bloqué pour cette personne.",
        ],
      },
      {
        h: '8. Vos droits et vos choix',
        p: [
          'Sous Moi → Confidentialité, vous décidez qui voit votre photo, votre ligne « À propos » et votre dernière connexion, qui peut vous ajouter à des groupes et qui peut vous écrire.',
          "Vous pouvez demander quelles données nous avons sur vous, en recevoir une copie, faire corriger des erreurs, faire effacer des données et vous opposer à leur utilisation. Écrivez à {EMAIL}. Nous répondons dans un délai d'un mois. Pour être sûrs que c'est bien vous, nous pouvons vous demander d'écrire depuis l'application ou de confirmer votre numéro.",
          "Si vous pensez que nous traitons mal vos données, vous pouvez aussi vous plaindre à l'autorité de protection des données de votre pays.",
        ],
      },
      {
        h: '9. Sécurité',
        p: [
          'Les messages et les appels sont chiffrés de bout en bout. Vos clés sont créées sur votre téléphone et ne le quittent que scellées : dans la sauvegarde que seul votre code ouvre, ou pour un appareil que vous connectez ou sur lequel vous déménagez.',
          "Vous pouvez ajouter un code PIN de vérification, des clés d'accès et un verrouillage de l'application. Aucun système n'est parfaitement sûr. S'il arrive quelque chose qui met vos données en danger, nous vous prévenons, vous et les autorités, comme la loi le veut.",
        ],
      },
      {
        h: '10. Enfants',
        p: [
          "Ruzuvavi n'est pas fait pour les enfants qui ne peuvent pas accepter ces documents eux-mêmes. Si vous êtes parent et que votre enfant utilise Ruzuvavi sans votre accord, écrivez-nous, et nous supprimons le compte.",
        ],
      },
      {
        h: '11. Changements et contact',
        p: [
          "Quand cette politique change de façon importante, nous vous le disons dans l'application avant que le changement s'applique. Questions et demandes : {EMAIL}.",
        ],
      },
    ],
  },

  protection: {
    title: 'Programme de protection des acheteurs et des vendeurs',
    intro:
      "Quand on achète à quelqu'un qu'on ne connaît pas, l'un des deux doit faire confiance en premier. Avec un paiement protégé, personne n'y est obligé : l'argent attend que vous ayez reçu votre achat.",
    sections: [
      {
        h: "1. De quoi il s'agit",
        p: [
          "Le programme couvre les achats dans les boutiques de Ruzuvavi qui sont payés dans l'application par un paiement protégé. Payer une commande, ou envoyer de l'argent à une boutique, est protégé automatiquement. Vous le reconnaissez au bouclier et aux mots « Paiement protégé ».",
        ],
      },
      {
        h: '2. Comment se passe un achat protégé',
        p: [
          "1. Vous payez dans l'application. Le vendeur voit que l'argent est là, mais ne l'a pas encore.",
          '2. Le vendeur livre, ou vous remet votre achat.',
          "3. Vous vérifiez et confirmez dans l'application que vous l'avez reçu. Alors seulement le vendeur reçoit l'argent.",
          "4. Si vous ne confirmez pas et ne signalez pas de problème, l'argent va au vendeur {RELEASE_DAYS} jours après votre paiement. Signalez donc un problème à temps, même si la livraison est en retard.",
        ],
      },
      {
        h: '3. Protection des acheteurs',
        p: [
          "Signalez un problème dans l'application si rien n'est arrivé, si c'est cassé ou si ce n'est pas ce qui était promis. L'argent reste alors où il est jusqu'à la décision.",
          "Le vendeur peut rendre l'argent tout de suite. Si vous ne trouvez pas de solution ensemble, nous examinons l'affaire et cherchons à décider en {DECISION_DAYS} jours ouvrables.",
          'Si vous avez raison, vous récupérez tout ce que vous avez payé.',
        ],
      },
      {
        h: '4. Protection des vendeurs',
        p: [
          "Vous voyez que l'argent est là avant de livrer. Il ne peut pas être repris dans votre dos.",
          "Un acheteur qui a tout reçu comme promis ne peut pas faire attendre l'argent sans fin : il vous parvient quand le délai est écoulé. Si un acheteur signale un problème, nous vous écoutons avant de décider.",
        ],
      },
      {
        h: "5. Ce qui n'est pas couvert",
        p: [
          "• Les paiements hors de Ruzuvavi, en espèces ou directement par Mobile Money, quoi qu'on ait convenu dans la discussion.",
          "• Les paiements qui n'étaient pas protégés, comme payer une boutique par son code QR quand vous êtes devant elle.",
          "• L'argent que vous envoyez à vos amis et à votre famille.",
          '• Le crédit téléphonique, les forfaits Internet et les factures.',
          "• Un achat que vous avez confirmé, ou dont l'argent a été versé parce que le délai était écoulé.",
          '• Les biens et les services que les Règles de la communauté interdisent.',
        ],
      },
      {
        h: '6. Preuves et confidentialité',
        p: [
          'Pour trancher un litige, nous regardons la commande, le paiement et la discussion de marché entre vous deux. Pour cela, nous ouvrons la discussion avec notre clé de litige, et chaque ouverture est enregistrée. Vos autres discussions nous restent fermées.',
          'Gardez des photos du colis et de la marchandise, et le reçu de la livraison. Elles aident à décider vite.',
        ],
      },
      {
        h: '7. Décisions',
        p: [
          "Une personne de notre équipe décide, après que les deux côtés ont pu s'exprimer. L'argent va alors au vendeur ou revient à l'acheteur.",
          "Notre décision ne porte que sur l'argent retenu. Chacun de vous peut encore aller devant un tribunal.",
        ],
      },
      {
        h: '8. Limites et frais',
        p: [
          "La protection vaut ce que vous avez payé, et pas plus. Elle ne coûte rien à l'acheteur. Les vendeurs paient les frais de leur formule, qu'ils voient dans leurs outils pro.",
          'Qui abuse du programme, par exemple avec de faux signalements, peut le perdre ainsi que son compte.',
        ],
      },
      {
        h: '9. Pour rester en sécurité',
        p: [
          "• Ne payez jamais hors de l'application parce qu'un vendeur vous le demande, même si c'est moins cher.",
          '• Regardez les avis et le badge de la boutique.',
          '• Confirmez seulement quand vous avez la marchandise en main.',
          '• Personne de Ruzuvavi ne vous demande jamais un code PIN ou un code.',
        ],
      },
    ],
  },

  payments: {
    title: 'Conditions du portefeuille et des paiements',
    intro:
      "Dans le portefeuille, vous payez, envoyez et recevez de l'argent par votre compte Mobile Money. En voici les règles.",
    sections: [
      {
        h: "1. Ce qu'est le portefeuille",
        p: [
          "Le portefeuille n'est pas un compte en banque, et il ne contient pas d'argent. Chaque paiement va d'un compte Mobile Money à un autre ; nous transmettons l'ordre à l'entreprise de paiement qui travaille avec les opérateurs.",
          "Tant que l'application indique « Mode test », aucun argent réel ne circule.",
        ],
      },
      {
        h: '2. Faire un paiement',
        p: [
          "Vous voyez le montant et la personne qui le reçoit avant d'accepter. Votre opérateur vous demande ensuite sur votre téléphone votre code PIN Mobile Money. Sans lui, rien n'est payé.",
          "Un paiement peut prendre quelques minutes. L'historique montre où il en est. Ne payez pas une deuxième fois avant que ce soit clair.",
          "Un paiement qui n'était pas protégé ne peut pas être repris une fois arrivé. Vérifiez le numéro et le nom.",
        ],
      },
      {
        h: '3. Frais',
        p: [
          "Si nous demandons quelque chose pour un paiement, vous le voyez avant d'accepter. Votre opérateur peut prendre ses propres frais, que nous ne connaissons pas et ne recevons pas.",
        ],
      },
      {
        h: '4. Paiements protégés et remboursements',
        p: [
          'Le Programme de protection des acheteurs et des vendeurs dit comment marchent les paiements protégés et quand vous récupérez votre argent. Les remboursements vont au numéro Mobile Money avec lequel vous avez payé.',
          "Si de l'argent a quitté votre compte sans arriver, nous cherchons avec l'opérateur ce qui s'est passé, et vous le récupérez s'il ne peut pas être remis.",
        ],
      },
      {
        h: '5. Crédit téléphonique, factures et mini-applications',
        p: [
          "Le crédit téléphonique, les forfaits Internet et les factures sont servis par l'opérateur ou par l'entreprise qui facture. Vérifiez le numéro de téléphone et le numéro de client : ce qui est arrivé au mauvais numéro ne peut pas être repris.",
          "Les mini-applications sont faites par des partenaires. Une mini-application peut demander un paiement, mais vous seul pouvez l'accepter, sur notre propre écran de paiement.",
        ],
      },
      {
        h: '6. Contrôles et sécurité',
        p: [
          "Il y a des limites par paiement et par jour. Vous pouvez les baisser, et geler le portefeuille tout de suite si votre téléphone est perdu. Une limite plus haute ne commence qu'après un certain temps, pour qu'un voleur n'y gagne rien.",
          "Nous pouvons vérifier, retarder ou refuser un paiement qui ressemble à une fraude, et nous devons le faire là où la loi contre le blanchiment d'argent le veut.",
        ],
      },
      {
        h: '7. Votre responsabilité',
        p: [
          'Utilisez seulement un compte Mobile Money qui est à vous. Gardez votre code PIN pour vous. Prévenez tout de suite votre opérateur et nous si votre téléphone ou votre carte SIM est perdu.',
          "N'utilisez pas le portefeuille pour des biens interdits, pour des paris sans licence ou pour de l'argent dont vous cachez l'origine.",
        ],
      },
      {
        h: '8. Aide pour un paiement',
        p: [
          "Écrivez à {EMAIL} et donnez la référence de la commande ou du paiement. Vous la trouvez dans l'historique du portefeuille.",
        ],
      },
    ],
  },

  sellers: {
    title: 'Conditions des vendeurs',
    intro: "Ces conditions s'appliquent en plus quand vous ouvrez une boutique sur Ruzuvavi.",
    sections: [
      {
        h: '1. Votre boutique',
        p: [
          "Donnez à votre boutique un vrai nom, décrivez ce que vous vendez tel que c'est et montrez vos propres photos. Il vous faut les autorisations que la loi demande pour votre commerce.",
          "Ce que vous écrivez sur votre boutique et vos produits est public. C'est vous le vendeur, avec toutes les obligations que la loi donne aux vendeurs.",
        ],
      },
      {
        h: '2. Commandes et livraison',
        p: [
          'Répondez vite aux commandes : acceptez-les ou refusez-les. Qui accepte doit livrer ce qui a été commandé, au prix et dans le délai convenus.',
          'Dites honnêtement si quelque chose est en retard. Reprenez ce qui est défectueux ou différent de la description.',
        ],
      },
      {
        h: "3. Paiements seulement dans l'application",
        p: [
          "Pour les commandes sur Ruzuvavi, demandez le paiement seulement par Ruzuvavi. Qui envoie ses clients vers d'autres moyens de paiement leur enlève leur protection et peut perdre sa boutique.",
          "L'argent d'un paiement protégé vous parvient quand le client confirme, ou quand le délai pour signaler un problème est écoulé.",
        ],
      },
      {
        h: '4. Formules et frais',
        p: [
          "Une boutique est gratuite jusqu'à un certain nombre de produits. Les formules payantes offrent plus. Le prix, la durée et les frais sur les ventes protégées sont indiqués dans vos outils pro avant que vous choisissiez.",
          "Une formule s'arrête d'elle-même quand sa durée est écoulée. Une formule commencée n'est pas remboursée, sauf si nous y mettons fin sans faute de votre part.",
        ],
      },
      {
        h: '5. Les clients et leurs données',
        p: [
          "Vous voyez les clients sous un code jusqu'à ce qu'ils commandent. Utilisez ce que vous apprenez sur eux seulement pour leur commande. Ne le collectez pas, ne le transmettez pas, et ne leur écrivez pas pour autre chose, sauf s'ils le veulent.",
          'Les messages des discussions de marché sont conservés et ne peuvent pas être supprimés. Nous pouvons les ouvrir quand un litige est signalé.',
        ],
      },
      {
        h: '6. Avis',
        p: [
          "Les clients qui ont commandé peuvent donner leur avis sur votre boutique. N'écrivez pas d'avis sur vous-même, n'en achetez pas et ne mettez pas de pression sur les clients. Nous retirons les avis qui ne respectent pas les règles, pas ceux qui sont seulement mauvais.",
        ],
      },
      {
        h: '7. Suspension',
        p: [
          'Nous pouvons masquer ou fermer une boutique qui trompe ses clients, vend des choses interdites ou ne livre souvent pas. Les commandes en cours doivent quand même être livrées ou remboursées. Vous pouvez nous demander de revoir la décision.',
        ],
      },
      {
        h: "8. Un badge n'est pas une garantie",
        p: [
          "Un badge dit que certaines conditions étaient remplies quand il a été donné. Il ne signifie pas que nous répondons de votre boutique ou de vos produits, et vous n'avez pas le droit de le dire.",
        ],
      },
    ],
  },

  rules: {
    title: 'Règles de la communauté',
    intro:
      "Ces règles s'appliquent partout sur Ruzuvavi : dans les discussions, les groupes, les chaînes, les statuts, les appels et les boutiques.",
    sections: [
      {
        h: '1. Ce qui est interdit',
        p: [
          '• La violence, les menaces et les appels à la violence.',
          '• Tout ce qui fait du mal aux enfants ou les montre de façon sexuelle. Nous le signalons aux autorités.',
          "• La haine contre des personnes à cause de leur origine, de leur peuple, de leur religion, de leur sexe, d'un handicap ou de leur façon de vivre.",
          "• Harceler quelqu'un, le faire chanter ou l'exposer, et partager des images intimes sans consentement.",
          "• La fraude : fausses boutiques, faux gains, faux placements, faux emplois, et demander les codes ou les codes PIN d'autres personnes.",
          '• Se faire passer pour une autre personne, une entreprise, une autorité ou notre équipe.',
          '• Les messages indésirables : publicité non voulue, envois en masse et comptes créés par des machines.',
          '• Les fausses informations qui peuvent mettre des gens en danger, par exemple sur la santé, les élections ou des troubles.',
          "• Partager les données privées ou les œuvres d'autres personnes sans en avoir le droit.",
          '• Les programmes malveillants, et les attaques contre le service ou contre les comptes des autres.',
        ],
      },
      {
        h: '2. Ce qui ne peut pas être vendu',
        p: [
          "Les armes, les munitions et les explosifs ; les drogues ; les médicaments sans autorisation ; les personnes, les organes et les services sexuels ; les animaux protégés et leurs parties ; les biens volés ou contrefaits ; les faux papiers et la fausse monnaie ; les comptes, les cartes SIM enregistrées au nom d'autres personnes et les données des autres ; et tout ce que la loi interdit de vendre.",
        ],
      },
      {
        h: '3. Signaler',
        p: [
          "Vous pouvez signaler un message, une personne, un groupe, une chaîne ou une boutique dans son menu. Vous voyez ce qui nous est envoyé. L'autre personne n'apprend pas qui l'a signalée.",
          "Comme les messages privés sont chiffrés, nous n'en voyons que ce que vous envoyez avec un signalement. Si quelqu'un est en danger, appelez d'abord la police.",
        ],
      },
      {
        h: '4. Ce que nous faisons',
        p: [
          'Nous examinons les signalements et décidons selon la gravité : un avertissement, le retrait de contenus publics, des limites ou la fermeture du compte. Dans les cas graves, nous le fermons tout de suite et informons les autorités.',
          "Si vous pensez que nous avons eu tort, écrivez à {EMAIL}. Une personne qui n'a pas pris la première décision l'examine alors.",
        ],
      },
    ],
  },

  legal: {
    title: 'Mentions légales et avertissements',
    intro: "Ce que Ruzuvavi peut faire, ce qu'il ne peut pas faire, et ce pour quoi il ne faut pas compter sur lui.",
    sections: [
      {
        h: '1. Pas de promesse que tout marche toujours',
        p: [
          "Nous fournissons Ruzuvavi tel qu'il est. Nous ne promettons pas qu'il est toujours accessible, toujours rapide ou sans erreurs.",
        ],
      },
      {
        h: '2. Pas pour les urgences',
        p: [
          'Avec Ruzuvavi, vous ne pouvez pas appeler la police, une ambulance ou les pompiers. Utilisez pour cela les appels de votre téléphone.',
        ],
      },
      {
        h: '3. Le marché',
        p: [
          'Nous tenons le lieu où acheteurs et vendeurs se rencontrent. Nous ne possédons, ne contrôlons, ne stockons et ne livrons pas la marchandise, et nous ne sommes pas partie à la vente.',
        ],
      },
      {
        h: '4. Ni banque, ni conseil',
        p: [
          'Nous ne sommes pas une banque et ne gardons pas de dépôts. Les tontines sont des accords entre leurs membres : nous comptons et rappelons, mais nous ne garantissons pas que chacun paie.',
          "Rien dans Ruzuvavi n'est un conseil sur l'argent, le droit, les impôts ou la santé.",
        ],
      },
      {
        h: "5. Ce qui est chiffré, et ce qui ne l'est pas",
        p: [
          'Chiffrés de bout en bout : les messages, les photos, les vidéos, les messages vocaux, les fichiers, les positions et les statuts entre personnes et en groupe, et les appels.',
          'Verrouillées, mais que nous pouvons ouvrir en cas de litige : les discussions de marché.',
          'Non chiffrés de bout en bout : les chaînes, les boutiques, les produits, les avis, votre profil, les noms et les photos des groupes, les réactions et les votes, ce que vous écrivez à Ruzu AI, et qui écrit à qui et quand.',
          "Le chiffrement ne protège pas contre quelqu'un qui tient votre téléphone déverrouillé, ni contre une personne de la discussion qui transmet quelque chose.",
        ],
      },
      {
        h: '6. IA et traduction',
        p: [
          'Les réponses, les résumés, les réponses proposées, les sous-titres et les traductions sont faits par des machines. Ils peuvent être faux, incomplets ou blessants.',
        ],
      },
      {
        h: '7. Rencontrer des gens',
        p: [
          "Nous ne vérifions pas qui sont les gens. Si vous rencontrez quelqu'un que vous ne connaissez que par Ruzuvavi, faites-le de jour dans un lieu public, et prévenez un ami.",
        ],
      },
      {
        h: '8. Les autres',
        p: [
          "Nous ne sommes pas responsables des opérateurs, des mini-applications, des pages web et des autres services qui ne sont pas à nous, même si l'application y mène.",
        ],
      },
      {
        h: '9. Propriété intellectuelle',
        p: [
          "Les noms et les marques des autres appartiennent à leurs propriétaires. Si quelqu'un utilise sans autorisation votre œuvre ou votre marque sur Ruzuvavi, écrivez à {EMAIL} et dites de quoi il s'agit, où cela se trouve et comment vous pouvez montrer que c'est à vous. Nous retirons ce dont on se plaint à juste titre.",
        ],
      },
      {
        h: '10. Vos droits de consommateur',
        p: [
          'Rien dans nos documents ne vous enlève des droits que la loi vous donne et auxquels on ne peut pas renoncer.',
        ],
      },
      {
        h: '11. Ce que personne ne peut empêcher',
        p: [
          "Nous ne répondons pas des pannes que nous n'avons pas pu empêcher avec un soin raisonnable : coupures de courant, pannes des réseaux et des opérateurs, ordres des autorités, catastrophes ou troubles.",
        ],
      },
      {
        h: '12. Où Ruzuvavi est disponible',
        p: [
          "Chaque fonction n'existe pas dans chaque pays, sur chaque téléphone et dans chaque langue. Les documents légaux existent en français et en anglais.",
        ],
      },
    ],
  },
};
