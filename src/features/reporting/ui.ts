export { ReportSheet } from './ReportSheet';
