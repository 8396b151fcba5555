// The part of an organisation's addresses that names it: "a" to "z", digits, and single hyphens between them.
const SLUG_MAX_LEN = 100;
const NON_ALNUM = /[^a-z0-9]+/g;
const TRIM_HYPHENS = /^-+|-+$/g;

/** The longest slug that the application proposes or lets the user type. */
const PROPOSED_MAX_LEN = 50;

export function sanitizeSlug(raw: string): string {
  const slug = raw.toLowerCase().trim().replace(NON_ALNUM, '-').replace(TRIM_HYPHENS, '');
  return slug.slice(0, SLUG_MAX_LEN).replace(TRIM_HYPHENS, '');
}

export function proposeSlug(name: string): string {
  return sanitizeSlug(sanitizeSlug(name).slice(0, PROPOSED_MAX_LEN));
}

/** While the user is typing, a hyphen at the end is allowed. */
export function slugWhileTyping(typed: string): string {
  const slug = sanitizeSlug(typed);
  const endsOpen = slug !== '' && !/[a-z0-9]$/i.test(typed);
  return (endsOpen ? `${slug}-` : slug).slice(0, PROPOSED_MAX_LEN);
}
