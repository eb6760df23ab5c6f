import type { media as English } from '../en/media';
import { s } from './words';

export const media: typeof English = {
  mediaVideoTooBig: (mb) =>
    `Cette vidéo est trop grosse pour être envoyée, même réduite. La limite est de ${mb} Mo : essayez une vidéo plus courte.`,
  mediaVideoTooLong: (seconds) =>
    `Une vidéo peut durer ${seconds} seconde${s(seconds)} au maximum. Raccourcissez-la dans votre galerie, puis envoyez-la à nouveau.`,
  mediaStatusVideoTooLong: (seconds) =>
    `Une vidéo de statut peut durer ${seconds} seconde${s(seconds)} au maximum. Raccourcissez-la dans votre galerie, puis publiez-la à nouveau.`,
  mediaFileTooBig: (mb) => `Ce fichier est trop gros pour être envoyé. La limite est de ${mb} Mo.`,
  mediaSkipped: (count) =>
    count < 2
      ? `${count} élément a été laissé de côté ; les autres sont prêts à être envoyés.`
      : `${count} éléments ont été laissés de côté ; les autres sont prêts à être envoyés.`,
  mediaTab: 'Médias',
  docsTab: 'Documents',
  linksTab: 'Liens',
  nothingShared: "Rien n'a encore été partagé ici.",
  hdQuality: 'Qualité HD',
  crop: 'Recadrer',
  rotate: 'Pivoter',
  draw: 'Dessiner',
  addText: 'Ajouter du texte',
  undo: 'Revenir en arrière',
  addCaption: 'Ajouter une légende…',
  recordVideoMessage: 'Enregistrer un message vidéo',
  holdToRecordVideo:
    'Maintenez appuyé pour enregistrer une vidéo ronde, relâchez pour envoyer. Glissez vers le haut pour continuer sans appuyer, vers la gauche pour annuler. Un appui simple revient aux messages vocaux.',
  switchToVoiceMessage: 'Passer aux messages vocaux',
  sendVideoMessage: 'Envoyer le message vidéo',
  stopAndReview: "Arrêter et regarder avant d'envoyer",
  discardVideoMessage: 'Supprimer le message vidéo',
  lowStorage: "Il n'y a pas assez de place sur ce téléphone. Libérez de l'espace et réessayez.",
  recordingInterrupted: "L'enregistrement s'est arrêté. Vous pouvez encore l'envoyer ou le supprimer.",
  cameraUnavailable: "La caméra n'a pas pu démarrer. Fermez les autres applications qui l'utilisent et réessayez.",
};
