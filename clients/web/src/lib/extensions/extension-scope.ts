/** "org" is installed for the whole organisation, "user" for the signed-in user alone. */
export type ExtensionScope = 'org' | 'user';
