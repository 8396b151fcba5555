// For processes that run the service.

/**
 * From now on the service stays when something fails outside of a request. With a full disk that is whatever it stores by
 * itself, such as a pod's state or an agent's answer, and all pods would end with it.
 */
export function outlastFailures(): void {
  process.on('uncaughtException', (failure) => {
    console.error('The local service goes on after a failure:', failure);
  });
}
