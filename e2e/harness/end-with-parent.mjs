// Loaded into the application before its own code: it ends when the tests that started it are gone, however they ended.
process.stdin.on('end', () => process.kill(process.pid, 'SIGTERM')).resume();
