const DIRECTION_MARKS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g;

/**
 * Makes the characters visible that change a text's direction, for texts that the user approves: "echo <U+202E>exe.lla mr"
 * would read "echo rm all.exe".
 */
export function showDirectionMarks(text: string): string {
  return text.replace(DIRECTION_MARKS, (mark) => {
    const code = mark.charCodeAt(0).toString(16).toUpperCase().padStart(4, '0');
    return `<U+${code}>`;
  });
}
