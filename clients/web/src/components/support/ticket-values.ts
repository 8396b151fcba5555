// The categories, priorities and statuses of support tickets, in the order in which they are offered.

export const categories = ['bug', 'feature_request', 'usage_question', 'account', 'other'] as const;
export const priorities = ['low', 'medium', 'high'] as const;
export const statuses = ['open', 'in_progress', 'resolved', 'closed'] as const;
