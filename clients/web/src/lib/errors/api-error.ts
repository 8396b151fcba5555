// Turns any failure into a text: for a store's `error` field, or localised for a screen.

import {
  getErrorCode,
  getErrorMessage,
  isAlreadyGone as isServiceErrorGone,
  parseServiceError,
} from '@corvantile/state/service-error/service-error.ts';
import { storeText } from '@/lib/i18n/texts-for-stores.ts';

/** Details that the server may add to a refusal. */
export interface ApiErrorData {
  /** A value that would have been accepted, such as a free slug. */
  suggestion?: unknown;
  /** A sentence of the server that some screens show. */
  error?: unknown;
  [key: string]: unknown;
}

/** A refusal with the service's own code. `status` is 0 when no reply came at all. */
export class ApiError extends Error {
  readonly code: string;
  readonly status: number;
  readonly serverMessage: string;
  readonly data: ApiErrorData;

  constructor(code: string, status: number, serverMessage = '', data: ApiErrorData = {}) {
    super(serverMessage || code);
    this.name = 'ApiError';
    this.code = code;
    this.status = status;
    this.serverMessage = serverMessage;
    this.data = data;
  }
}

/** Connect's status codes by the codes that the message catalog uses. */
export const CONNECT_CODE_ALIASES: Readonly<Record<string, string>> = {
  NOT_FOUND: 'RESOURCE_NOT_FOUND',
  INVALID_ARGUMENT: 'INVALID_INPUT',
  INTERNAL: 'INTERNAL_ERROR',
  UNAUTHENTICATED: 'AUTH_REQUIRED',
  PERMISSION_DENIED: 'ACCESS_DENIED',
};

/** The failure as a store keeps it: readable, never empty. */
export function errorMessageOr(error: unknown, fallback: string): string {
  return connectionText(error, storeText) ?? (getErrorMessage(error).trim() || fallback);
}

export const getErrorMessageOr = errorMessageOr;

/** What was asked for doesn't exist (any more). A text that merely mentions 404 doesn't count. */
export function isAlreadyGone(error: unknown): boolean {
  return error instanceof ApiError ? error.status === 404 : isServiceErrorGone(error);
}

export function getApiErrorCode(error: unknown): string | undefined {
  return error instanceof ApiError ? error.code : getErrorCode(error);
}

/** Compares the code exactly, including upper and lower case. */
export function isApiErrorCode(error: unknown, code: string): boolean {
  return getApiErrorCode(error) === code;
}

/** A value that the server proposes in place of the refused one. */
export function getErrorSuggestion(error: unknown): string | undefined {
  const suggestion = error instanceof ApiError ? error.data.suggestion : undefined;
  return typeof suggestion === 'string' && suggestion !== '' ? suggestion : undefined;
}

/** The translation function of `useTranslations()` without a namespace: a missing key gives the key itself. */
export type Translate = (key: string) => string;

/**
 * The sentence to show for a failure: the catalog's text for its code, else the server's own, else the
 * classified message, else the screen's fallback. `contextPrefix` names a group of texts to try first.
 */
export function getLocalizedErrorMessage(
  error: unknown,
  t: Translate,
  fallback: string,
  options: { contextPrefix?: string } = {},
): string {
  const code = getApiErrorCode(error)?.toUpperCase();
  if (code) {
    const known = CONNECT_CODE_ALIASES[code] ?? code;
    const keys = [`apiErrors.${known}`];
    if (options.contextPrefix) keys.unshift(`${options.contextPrefix}.${known}`);
    for (const key of keys) {
      const text = translated(t, key);
      if (text) return text;
    }
  }
  if (error instanceof ApiError && error.serverMessage) return error.serverMessage;
  const lost = connectionText(error, t);
  if (lost) return lost;
  const isReadable = parseServiceError(error).kind !== 'unknown' || error instanceof Error;
  return (isReadable && getErrorMessage(error)) || fallback;
}

/** The text for a broken connection, whose technical cause would not help the user. */
function connectionText(error: unknown, t: Translate): string | undefined {
  return parseServiceError(error).kind === 'network' ? translated(t, 'apiErrors.UNAVAILABLE') : undefined;
}

/** The same for stores, which keep the reason of a failed load as text. */
export function loadFailureText(error: unknown, fallback: string): string {
  return getLocalizedErrorMessage(error, storeText, fallback).trim() || fallback;
}

function translated(t: Translate, key: string): string | undefined {
  try {
    const text = t(key);
    return text && text !== key ? text : undefined;
  } catch {
    return undefined; // A catalog that can't format the text counts as one that lacks it.
  }
}
