/** The element id of an option in the list of mentions, by which the input field names the active one. */
export const mentionOptionId = (listId: string, index: number) => `${listId}-${index}`;
