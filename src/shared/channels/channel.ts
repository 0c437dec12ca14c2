// Named roads between pages and the main process. A channel's record carries the types of what travels on
// it, so that both ends are checked against the same line.

declare const types: unique symbol;

/** A question of the page that the main process answers once. */
export interface RequestChannel<Question, Answer> {
  readonly kind: 'request';
  readonly name: string;
  readonly [types]?: (question: Question) => Answer;
}

/** What such a channel is asked. */
export type QuestionOf<Channel> = Channel extends RequestChannel<infer Question, unknown> ? Question : never;

/** A message from a page that nobody answers. */
export interface MessageChannel<Message> {
  readonly kind: 'message';
  readonly name: string;
  readonly [types]?: (message: Message) => void;
}

/** A message from the main process to a page. */
export interface EventChannel<Message> {
  readonly kind: 'event';
  readonly name: string;
  readonly [types]?: (message: Message) => void;
}

export const request = <Question, Answer>(name: string): RequestChannel<Question, Answer> => ({
  kind: 'request',
  name,
});
export const message = <Message>(name: string): MessageChannel<Message> => ({ kind: 'message', name });
export const event = <Message>(name: string): EventChannel<Message> => ({ kind: 'event', name });
