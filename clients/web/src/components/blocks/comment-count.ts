/** "1 comment", "2 comments". */
export const commentCount = (count: number) => `${count} ${count === 1 ? 'comment' : 'comments'}`;
