import type { Database, Json } from '../database';

type Tables = Database['public']['Tables'];

/** A row as the app may use it: texts can be one of a few words, and JSON anything that it can hold. */
type Fitting<Known, Row> = {
  [Column in keyof Row]: Column extends keyof Known
    ? NonNullable<Json> extends Known[Column]
      ? unknown
      : null extends Known[Column]
        ? null extends Row[Column]
          ? Known[Column] | undefined
          : never
        : Known[Column] | undefined
    : never;
};

/**
 * The columns of a table that fill a `Row`, for `select`, because `overrideTypes` believes any type. A field without a
 * column does not compile, nor one of another type.
 */
export const columnsOf = <Table extends keyof Tables, Row extends Fitting<Tables[Table]['Row'], Row>>(
  columns: Record<keyof Row, 1>,
): string => Object.keys(columns).join(',');
