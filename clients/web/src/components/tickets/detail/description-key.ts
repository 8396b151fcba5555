// Identifies a ticket's description for the autosave.

export const descriptionKey = (org: string, slug: string) => `${org}/tickets/${slug}`;
