export { default as dictionary } from '.';
export { default as tree } from './tree';
