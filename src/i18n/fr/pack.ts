export { default as dictionary } from '.';
